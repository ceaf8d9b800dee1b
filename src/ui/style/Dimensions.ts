/** The spacing scale. */
export const Dimensions = {
  space48: 48,
  space32: 32,
  space16: 16,
  space8: 8,
  space4: 4,
  space2: 2,
  space1: 1,
  /** The least width and height of what can be pressed. */
  target: 44,
  /** Beside the content of screens and rows. */
  standard: 16,
  /** Content is never wider: on a tablet, what belongs together stays together. */
  widest: 640,
} as const;
