/** Returns the outline in a drawing that consists of just one. */
export const pathOf = (drawing: string) => drawing.match(/ d="([^"]+)"/)![1]!;
