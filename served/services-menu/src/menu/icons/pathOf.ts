/** Returns the `d` attribute of a drawing with a single path. */
export const pathOf = (drawing: string) => drawing.match(/ d="([^"]+)"/)![1]!;
