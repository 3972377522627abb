/**
 * Replaces the canvas that draws characters without a shipped font. Their position in the PDF stays empty, but their
 * text is there.
 */
export function installFakeCanvas(): void {
  const context = {
    canvas: { width: 1, height: 1 },
    scale() {},
    fillText() {},
    measureText: () => ({
      actualBoundingBoxLeft: 0,
      actualBoundingBoxAscent: 0,
      actualBoundingBoxRight: 0,
      actualBoundingBoxDescent: 0,
    }),
    getImageData: (_x: number, _y: number, width: number, height: number) => ({
      width,
      height,
      data: new Uint8ClampedArray(width * height * 4),
    }),
  };
  Object.assign(globalThis, { document: { createElement: () => ({ getContext: () => context }) } });
}
