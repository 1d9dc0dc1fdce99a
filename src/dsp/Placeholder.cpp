// Replaced by the first module.
