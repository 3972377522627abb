/**
 * Returns the class names of a block or element: `blockClass("Button2", { view: "brand", checked: true }, "mine")` is
 * "Button2 Button2_view_brand Button2_checked mine". Scripts of the web page find the components by these names.
 */
export function blockClass(
  name: string,
  modifiers: Readonly<Record<string, string | boolean | undefined>> = {},
  className?: string,
): string {
  const modified = Object.entries(modifiers).flatMap(([modifier, value]) =>
    value ? [`${name}_${modifier}${value === true ? "" : `_${value}`}`] : [],
  );
  return [name, ...modified, ...(className ? [className] : [])].join(" ");
}
