#include "tests/processor/Instance.h"
#include <gtest/gtest.h>

#include <cmath>

TEST (Qtractor, KeepsEachKnobWhereItIs)
{
    Instance instance;
    for (auto* parameter : instance.processor.getParameters())
        for (const auto value : { 0.0f, 0.45f, 1.0f })
        {
            parameter->setValue (value);
            const auto left = parameter->getValue();
            const auto takenForStep = parameter->isDiscrete() && parameter->getNumSteps() > 2;
            parameter->setValue (takenForStep ? std::floor (left) : left);
            EXPECT_EQ (parameter->getValue(), left) << parameter->getName (100);
        }
}
