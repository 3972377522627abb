import { webColorHex } from "./toHexColor.ts";

const LONG_FORMS: Readonly<Record<string, string>> = { dk: "dark", lt: "light", med: "medium" };

/** Short names whose colours differ from those of their long forms. */
const EXCEPTIONS = new Map([
  ["dkSeaGreen", "#8FBC8B"],
  ["ltGoldenrodYellow", "#FAFA78"],
]);

/** Returns the colour of a name in drawings and themes: a CSS colour name, or its short form such as "dkBlue". */
export function presetColor(name: string): string | undefined {
  return EXCEPTIONS.get(name) ?? webColorHex(name.replace(/^(dk|lt|med)(?=[A-Z])/, (short) => LONG_FORMS[short]!));
}
