/*
 * Converts the document settings between their OOXML element and `DocumentSettings`. Four settings
 * have fields of their own; the remaining ones travel through `unsupported`, so that they survive
 * reading and writing.
 */
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { simplify, unsimplify } from "../../elements/simplify.ts";
import { DocumentSettings } from "./DocumentSettings.ts";

/** Reads the document settings. Omits the proofing state of other programs, which is no longer valid after an edit. */
export function readDocumentSettings(element: Typed<"w:CT_Settings">): DocumentSettings {
  // A member named here doesn't reach `unsupported`, so it is dropped unless it is assigned below.
  const {
    __type,
    __tag,
    __prefix,
    defaultTabStop,
    displayBackgroundShape,
    evenAndOddHeaders,
    trackRevisions,
    proofState,
    hideSpellingErrors,
    hideGrammaticalErrors,
    ...rest
  } = element;
  const unsupported: Snapshot = rest;
  const children: TypedElement[] = unsupported.children ?? [];
  unsupported.children = children.filter(({ __tag }) => __tag !== "activeWritingStyle");
  const settings = new DocumentSettings();
  if (defaultTabStop) settings.defaultTabStop = simplify(defaultTabStop, "w:CT_TwipsMeasure");
  // A missing element gives false, although new settings start with true. A missing
  // `defaultTabStop`, in contrast, keeps the initial 48.
  settings.displayBackgroundShape = displayBackgroundShape?.val ?? false;
  settings.evenAndOddHeaders = evenAndOddHeaders?.val ?? false;
  settings.trackRevisions = trackRevisions?.val;
  settings.unsupported = unsupported;
  return settings;
}

export function writeDocumentSettings(settings: DocumentSettings): Typed<"w:CT_Settings"> {
  const { defaultTabStop, displayBackgroundShape, evenAndOddHeaders, trackRevisions, unsupported } = settings;
  // Omitted if false.
  const values = {
    defaultTabStop,
    displayBackgroundShape: displayBackgroundShape || undefined,
    evenAndOddHeaders: evenAndOddHeaders || undefined,
    trackRevisions: trackRevisions || undefined,
  };
  // The modelled values come last, so they win over members of the same name in `unsupported`.
  return { ...unsupported, ...unsimplify(values, "w:CT_Settings", "settings") };
}
