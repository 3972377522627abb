import type { StyleKey } from "../catalogue/styleKey.ts";

const packages = "../../../../../node_modules";

/** The address of every font file that ships, by the place where its package keeps it. */
const addresses = import.meta.glob<string>(
  [
    "../../../../../node_modules/@expo-google-fonts/*/{400Regular,700Bold}{,_Italic}/*.ttf",
    "../../../../../node_modules/dejavu-fonts-ttf/ttf/DejaVuSans{,Condensed}{,-Bold,-Oblique,-BoldOblique}.ttf",
  ],
  { query: "?url", import: "default", eager: true },
);

const faceNames: Record<StyleKey, string> = {
  normal_400: "400Regular",
  normal_700: "700Bold",
  italic_400: "400Regular_Italic",
  italic_700: "700Bold_Italic",
};
const dejaVuFaceNames: Record<StyleKey, string> = {
  normal_400: "",
  normal_700: "-Bold",
  italic_400: "-Oblique",
  italic_700: "-BoldOblique",
};

/** A font file that ships with the pages. */
export interface FontFile {
  /** Where pages fetch it. */
  address: string;
  /** Where it lies in the workspace, for programs that run there. */
  path: string;
}

/** The file of a face, if it ships. */
export function fontFile(family: string, key: StyleKey): FontFile | undefined {
  const name = family.replaceAll(" ", "");
  const place = name.startsWith("DejaVu")
    ? `${packages}/dejavu-fonts-ttf/ttf/${name}${dejaVuFaceNames[key]}.ttf`
    : `${packages}/@expo-google-fonts/${family.toLowerCase().replaceAll(" ", "-")}/${faceNames[key]}/${name}_${faceNames[key]}.ttf`;
  const address = addresses[place];
  return address === undefined ? undefined : { address, path: place.replace(/^(\.\.\/)+/, "") };
}

export function ships(family: string): boolean {
  return fontFile(family, "normal_400") !== undefined;
}
