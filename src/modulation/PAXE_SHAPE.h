#pragma once

#include "modulation/PAXE_SHAPE_SEGMENT.h"
#include "modulation/PAXE_SHAPE_Store.h"

#include <optional>

/** A shape while it is edited: a curve over x 0..1 with values 0..1, made of segments joined end to start.

    Points count from 0: point i starts segment i, and the last one ends the last segment. A plain value that belongs
    to one thread, the message thread for the curve editor. Nothing here fails: what lies outside 0..1 is clamped, and
    a call that makes no sense changes nothing. */
class PAXE_SHAPE
{
public:
    PAXE_SHAPE() = default;
    explicit PAXE_SHAPE (const PAXE_SHAPE_Store& store) { store.update_to_SHAPE (*this); }

    /** The part x0..x1 stretched onto 0..1, without vertical jumps at its ends. Chop the shape at both first: a
        segment that reaches over either is left out. Nothing when the range is empty or holds no segment. */
    std::optional<PAXE_SHAPE> copyOfRange (float x0, float x1) const;

    /** What to do with neighbouring vertical jumps that run back over each other. */
    enum class Verticals
    {
        keep,
        merge
    };

    /** Closes the shape over 0..1 without gaps. Every edit ends with it. */
    void Repare_in_case_lot_of_point_mess (Verticals = Verticals::keep);

    float get_value_at_X_Position (float x, const fast_Bezier&) const noexcept;

    //==============================================================================
    // Points

    enum class Hit
    {
        nothing,
        curve,
        point,
        handle,
        finalPoint
    };

    struct HitResult
    {
        Hit hit = Hit::nothing;
        int segment = 0; // the one hit, or the one under x
        juce::Point<float> position;
    };

    /** What lies under the pointer. y counts from the top of the view; the view's width includes the zoom. */
    HitResult get_X_Y_From_shape (float x, float y, int viewWidth, int viewHeight, const fast_Bezier&, bool pointsOnly,
                                  float zoom) const;

    /** Selects what lies in the area, whose y counts from the top; with `add` what was selected stays so. */
    void Selection_Point_Select (juce::Rectangle<float> area, bool withHandles, bool add);

    /** Ties the heights of the first and the last point to each other, or unties them. Other points do nothing. */
    void link_unlink (int point);

    /** Start a drag of a point or of a segment's curve handle, together with the other selected ones when it is
        selected itself. The last point counts like any other. Sizes are the view's, in pixels. */
    void Drag_Start_X1 (int point, int viewWidth, int viewHeight);
    void Drag_Start_XC (int segment, int viewWidth, int viewHeight, float zoom);

    struct DragMove
    {
        juce::Point<float> pixels;                 // from where the drag began, not from the last call
        int gridX = 0, gridY = 0;                  // snaps to this many steps; below 2 it does not
        std::optional<juce::Range<float>> block{}; // if any, points are stretched inside this range of x
        float tilt = 0.0f;                         // of a drag in a block: slope added to the heights
    };

    /** Moves all that is held. Returns the curve pair of the last handle moved. */
    juce::Point<float> Drag (const DragMove&);
    void Drag_Stop();
    bool isDragged() const;

    /** Splits a segment at (x, y), keeping the form of its curve as well as two segments can. */
    void insert_point_in_segment (int segment, float x, float y);

    /** Removes the point that starts a segment, never the first. Returns whether it was selected. */
    bool remove_point_X1 (int segment);

    /** Repairs the shape, then puts a point on the curve at x unless there is one. */
    void Chop_Segment (float x, const fast_Bezier&);

    /** The same without the repair. Returns whether a point was added. */
    bool Chop_Segment_with_index_returned (float x, const fast_Bezier&);

    std::vector<juce::Point<float>> get_points_vector() const;
    std::vector<juce::Point<float>> get_points_vector_XYC() const; // the curve pair of each segment

    /** Rebuilds the shape from points and the curve pairs between them. */
    void set_points_vector_with_XY_AND_PC (const std::vector<juce::Point<float>>& points,
                                           const std::vector<juce::Point<float>>& curves);

    //==============================================================================
    // Blocks and steps

    /** Replaces the range x0..x1 by a whole shape squeezed into it, reversed in time when x0 is above x1. Chop at both
        first, repair afterwards. */
    void insert_shape_STEP_no_repare (const PAXE_SHAPE& source, float x0, float x1, bool highlight);

    /** The line pencil: a ramp over the cell x1..x2 from the curve beside it to the pen, or the other way round. */
    void draw_step_Lin (float x1, float x2, float penX, float penY, const fast_Bezier&);

    /** The step pencil: one level over the cell x1..x2. */
    void draw_step_H (float x1, float x2, float y, const fast_Bezier&);

    //==============================================================================
    // The whole shape

    /** Removes points between xFrom and xTo that hardly change the curve. The amount, 0 to 32, widens what counts as
        hardly; `wide` leaves the angle out of it. Peaks and valleys stay. */
    void SIMPLIFY (float xFrom, float xTo, int amount, bool wide);

    void function_SMOOTH();                           // cuts every corner
    void function_REMOVE_TANGEANTE (float tolerance); // merges segments that run the same way, within radians
    void function_Normalize (float low, float high);  // stretches the heights, unless they span 0..1 already
    void function_DIV (const fast_Bezier&);           // twice in a row
    void function_Mirror (const fast_Bezier&);        // forwards, then backwards
    void function_FLIP_H();                           // reverses the time
    void function_FLIP_V();                           // upside down
    void do_Shift (bool right);                       // rolls the shape by one segment

    /** The functions that the curve editor and the grid composer offer by number, without the random ones: 1 smooth,
        2 and 3 double, 4 normalise, 5 mirror, 6 and 7 flip, 12 and 13 roll left and right, 14 chop on the grid,
        15 simplify. Returns whether there is one of that number. */
    bool applyFunction (int number, int gridCells, int smoothing, const fast_Bezier&);

    std::vector<PAXE_SHAPE_SEGMENT> segments; // in x order
    bool LI = false;                          // looped: the first and the last point are tied
    float ST = 0.0f;                          // where playback starts
    float SP = 1.0f;                          // speed of playback

private:
    int segmentAt (float x) const noexcept;
    void smooth (int smoothing, const fast_Bezier&);
    void removeTinySegments();

    int draggedPoint = 0;
    juce::Point<float> grabOrigin; // of that point, when its drag began
};
