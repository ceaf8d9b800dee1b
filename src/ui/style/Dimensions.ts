/** The spacing scale. */
export const Dimensions = {
  space48: 48,
  space32: 32,
  space16: 16,
  space8: 8,
  space4: 4,
  space2: 2,
  space1: 1,
  /** Minimum width and height of everything that can be pressed, except links within text. */
  minTouchSize: 44,
  /** Horizontal padding of screens and rows. */
  standard: 16,
  /** Maximum width of the content, so that related parts stay close together on a tablet. */
  maxContentWidth: 640,
} as const;
