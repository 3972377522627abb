import type { Typed, TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { withoutAbsent } from "../../elements/keptElement.ts";
import { simplify } from "../../elements/simplify.ts";
import {
  AnchorWrapNoneSettings,
  type AnchorWrapSettings,
  AnchorWrapSquareSettings,
  AnchorWrapTopAndBottomSettings,
} from "./AnchorWrapSettings.ts";

/** How text flows around a floating drawing. Nothing when it follows an outline: the program can't lay that out. */
export function readWrap(anchor: Typed<"wp:CT_Anchor">): AnchorWrapSettings | undefined {
  const { wrapTopAndBottom, wrapSquare, wrapNone } = anchor;
  if (wrapTopAndBottom) {
    return AnchorWrapTopAndBottomSettings.new(readSettings(wrapTopAndBottom, anchor, ["distT", "distB"]));
  }
  if (wrapSquare) {
    return AnchorWrapSquareSettings.new(readSettings(wrapSquare, anchor, ["distT", "distB", "distL", "distR"]));
  }
  return wrapNone && new AnchorWrapNoneSettings();
}

/** A distance that isn't said here is that of the whole drawing. */
function readSettings(element: TypedElement, anchor: TypedElement, distances: readonly string[]): Snapshot {
  const { wrapText, effectExtent } = element;
  const settings: Snapshot = { wrapText, effectExtent: effectExtent && simplify(effectExtent, "wp:CT_EffectExtent") };
  for (const name of distances) settings[name] = element[name] ?? anchor[name];
  return withoutAbsent(settings);
}

const noWrap = {
  wrapNone: undefined,
  wrapTopAndBottom: undefined,
  wrapSquare: undefined,
  wrapTight: undefined,
  wrapThrough: undefined,
};

const members = { wrapNone: "wrapNone", topAndBottom: "wrapTopAndBottom", square: "wrapSquare" } as const;

/** The plain values that say the same in an anchor. Not every program looks for the distances in both places. */
export function wrapValues(wrap: AnchorWrapSettings | undefined): Snapshot {
  if (!wrap) return noWrap;
  const { _typeName, ...settings } = wrap.data()!;
  const { wrapText, effectExtent, ...distances } = settings;
  return { ...noWrap, ...distances, [members[wrap.wrapType]]: settings };
}
