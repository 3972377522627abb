/** Returns the `d` attribute of a drawing with a single path. */
export const svgPathOf = (drawing: string) => drawing.match(/ d="([^"]+)"/)![1]!;
