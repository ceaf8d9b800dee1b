/** Font sizes of texts and icons. */
export const FontSize = {
  size11: 11,
  size12: 12,
  size13: 13,
  size14: 14,
  size15: 15,
  size16: 16,
  size20: 20,
  size24: 24,
  size32: 32,
  size48: 48,
} as const;
