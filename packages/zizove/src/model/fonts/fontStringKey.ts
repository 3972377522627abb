import type { RunStylingProps } from "../properties/RunStylingProps.ts";

/** A text that is the same for records with the same say in a `FontString`: it names all that one reads. */
export function fontStringKey(props: RunStylingProps | undefined): string {
  if (!props) return "";
  const { color, u, shd } = props;
  let key = `${props.rFonts?.value}|${props.sz}|${props.b}|${props.i}|${props.vertAlign}|${props.strike}|${props.spacing}`;
  if (color) key += `|c${colorKey(color)}`;
  if (u) key += `|u${u.val}|${colorKey(u)}`;
  if (shd) key += `|s${shd.val}|${shd.fill}`;
  return key;
}

function colorKey({ color, themeColor, themeTint, themeShade }: NonNullable<RunStylingProps["color"]>): string {
  return themeColor ? `${color}|${themeColor}|${themeTint}|${themeShade}` : `${color}`;
}
