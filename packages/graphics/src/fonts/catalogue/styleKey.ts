export const styleKeys = ["normal_400", "normal_700", "italic_400", "italic_700"] as const;

/** One of the four faces of a family: its style and its numeric weight. */
export type StyleKey = (typeof styleKeys)[number];

/** Returns the face for the CSS style and weight of text. */
export function toStyleKey(style: string, weight: string): StyleKey {
  return `${style === "italic" ? "italic" : "normal"}_${weight === "bold" ? 700 : 400}`;
}

export function parseStyleKey(key: StyleKey): { style: "normal" | "italic"; weight: 400 | 700 } {
  return { style: isItalic(key) ? "italic" : "normal", weight: isBold(key) ? 700 : 400 };
}

export function isItalic(key: StyleKey): boolean {
  return key.startsWith("italic");
}

export function isBold(key: StyleKey): boolean {
  return key.endsWith("700");
}
