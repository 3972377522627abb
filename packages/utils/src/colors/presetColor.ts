import { webColorHex } from "./toHexColor.ts";

const LONG_FORMS: Readonly<Record<string, string>> = { dk: "dark", lt: "light", med: "medium" };

/** Short names that don't mean what their long forms do. */
const EXCEPTIONS = new Map([
  ["dkSeaGreen", "#8FBC8B"],
  ["ltGoldenrodYellow", "#FAFA78"],
]);

/** The colour that drawings and themes mean by a name. They have the names of the web, some also in a short form. */
export function presetColor(name: string): string | undefined {
  return EXCEPTIONS.get(name) ?? webColorHex(name.replace(/^(dk|lt|med)(?=[A-Z])/, (short) => LONG_FORMS[short]!));
}
