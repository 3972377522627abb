/** Opens a span of a page's content that stands for this text, whatever is drawn in it. `EMC` closes it. */
export function openTextSpan(text: string): string {
  let codes = "";
  for (let index = 0; index < text.length; index++) codes += text.charCodeAt(index).toString(16).padStart(4, "0");
  return `/Span <</ActualText <feff${codes}>>> BDC`;
}
