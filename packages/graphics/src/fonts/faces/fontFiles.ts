import type { StyleKey } from "../catalogue/styleKey.ts";

const packages = "../../../../../node_modules";

/** The addresses of all shipped font files, by their paths in the npm packages. */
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

/** A font file that is shipped with the program. */
export interface FontFile {
  /** The URL from which pages load it. */
  address: string;
  /** The path in the workspace, for scripts and tests. */
  path: string;
}

/** Returns the file of a face, or `undefined` if it isn't shipped. */
export function fontFile(family: string, key: StyleKey): FontFile | undefined {
  const name = family.replaceAll(" ", "");
  const place = name.startsWith("DejaVu")
    ? `${packages}/dejavu-fonts-ttf/ttf/${name}${dejaVuFaceNames[key]}.ttf`
    : `${packages}/@expo-google-fonts/${family.toLowerCase().replaceAll(" ", "-")}/${faceNames[key]}/${name}_${faceNames[key]}.ttf`;
  const address = addresses[place];
  return address === undefined ? undefined : { address, path: place.replace(/^(\.\.\/)+/, "") };
}

export function isShippedFamily(family: string): boolean {
  return fontFile(family, "normal_400") !== undefined;
}
