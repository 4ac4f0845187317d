// Defines one global integer, which starts as zero.
int platform_placeholder;
