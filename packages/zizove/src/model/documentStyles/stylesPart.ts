import { runInAction } from "@zorvy/signals";
import type { StopCounter, Task } from "@zorvy/utils";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import { listIgnorablePrefixes } from "../../elements/listIgnorablePrefixes.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import type { StyleRecord } from "../styles/StyleRecord.ts";
import { LatentStyle } from "./LatentStyle.ts";
import { readLatentStyle, readLatentStyleDefaults, writeLatentStyles } from "./latentStyles.ts";
import type { StyleClass } from "./StyleClass.ts";
import { readDocDefaults, readStyle, writeDocDefaults, writeStyle } from "./styleTransforms.ts";

/** Reads the styles of a file into a document, where they replace built-in styles with the same names. */
export function* readStylesPart(part: Typed<"w:CT_Styles">, document: DocumentNode, counter: StopCounter): Task<void> {
  const { docDefaults, latentStyles, children = [], __type, __tag, __prefix, ...unsupported } = part;
  const styles: StyleClass[] = [];
  for (const child of children as TypedElement[]) {
    if (counter.incStopCounter()) yield;
    const style = child.__tag === "style" ? readStyle(child as Typed<"w:CT_Style">) : undefined;
    if (style) styles.push(style);
  }
  runInAction(() => {
    document.styles.unsupported = unsupported;
    document.styles.isFromFile = true;
    // If the file has no default style of a kind, the default formatting of the file applies, and not that of the
    // built-in style.
    for (const kind of ["paragraph", "table"] as const) {
      const builtin = document.styles.getDefault(kind);
      if (builtin) builtin.ownStyles = (builtin.ownStyles.constructor as typeof StyleRecord).new({});
    }
    if (docDefaults) document.styles.setOwnStyles(readDocDefaults(docDefaults));
    for (const style of styles) document.styles.addClass(style);
    if (!latentStyles) return;
    document.latentStyles.update(readLatentStyleDefaults(latentStyles));
    for (const child of latentStyles.children ?? []) {
      document.latentStyles.addException(LatentStyle.new({ ...readLatentStyle(child as Typed<"w:CT_LsdException">) }));
    }
  });
}

/** Returns the element with all styles of a document. */
export function writeStylesPart({ styles, latentStyles }: DocumentNode): Typed<"w:CT_Styles"> {
  const latent = writeLatentStyles(latentStyles);
  return {
    ...styles.unsupported,
    __type: "w:CT_Styles",
    __tag: "styles",
    "mc:Ignorable": listIgnorablePrefixes(styles.unsupported["mc:Ignorable"]),
    ...(!styles.ownStyles.isBlank && { docDefaults: writeDocDefaults(styles.ownStyles) }),
    ...(latent && { latentStyles: latent }),
    children: Array.from(styles.stylesList.values(), writeStyle),
  } as Typed<"w:CT_Styles">;
}
