import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { omitAbsentValues } from "../../elements/elementValues.ts";
import { simplify } from "../../elements/simplify.ts";
import {
  AnchorWrapNoneSettings,
  type AnchorWrapSettings,
  AnchorWrapSquareSettings,
  AnchorWrapTopAndBottomSettings,
} from "./AnchorWrapSettings.ts";

/**
 * Reads how text flows around a floating drawing. Returns `undefined` if it follows an outline, which the program can't
 * edit.
 */
export function readDrawingWrap(anchor: Typed<"wp:CT_Anchor">): AnchorWrapSettings | undefined {
  const { wrapTopAndBottom, wrapSquare, wrapNone } = anchor;
  if (wrapTopAndBottom) {
    return AnchorWrapTopAndBottomSettings.new(readSettings(wrapTopAndBottom, anchor, ["distT", "distB"]));
  }
  if (wrapSquare) {
    return AnchorWrapSquareSettings.new(readSettings(wrapSquare, anchor, ["distT", "distB", "distL", "distR"]));
  }
  return wrapNone && new AnchorWrapNoneSettings();
}

/** Reads wrap settings. Missing distances are taken from the drawing. */
function readSettings(element: TypedElement, anchor: TypedElement, distances: readonly string[]): Snapshot {
  const { wrapText, effectExtent } = element;
  const settings: Snapshot = { wrapText, effectExtent: effectExtent && simplify(effectExtent, "wp:CT_EffectExtent") };
  for (const name of distances) settings[name] = element[name] ?? anchor[name];
  return omitAbsentValues(settings);
}

const noWrap = {
  wrapNone: undefined,
  wrapTopAndBottom: undefined,
  wrapSquare: undefined,
  wrapTight: undefined,
  wrapThrough: undefined,
};

const members = { wrapNone: "wrapNone", topAndBottom: "wrapTopAndBottom", square: "wrapSquare" } as const;

/**
 * Returns the members of the anchor element for these wrap settings. The distances are written both to the anchor and
 * to the wrap element, because programs differ in which ones they read.
 */
export function wrapToAnchorValues(wrap: AnchorWrapSettings | undefined): Snapshot {
  if (!wrap) return noWrap;
  const { _typeName, ...settings } = wrap.data()!;
  const { wrapText, effectExtent, ...distances } = settings;
  return { ...noWrap, ...distances, [members[wrap.wrapType]]: settings };
}
