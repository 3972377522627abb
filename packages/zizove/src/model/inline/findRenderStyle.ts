import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { FontString } from "../fonts/FontString.ts";
import { ownRunProps } from "../styles/ownRunProps.ts";
import type { RunTreeStyle } from "../styles/RunTreeStyle.ts";
import { runLayer } from "../styles/runLayer.ts";

/** How the text of a run is drawn. All texts that look the same share the answer. */
export function findRenderStyle(run: ModelTreeNode & { readonly styles: RunTreeStyle }): FontString {
  const own = ownRunProps(run);
  return runLayer(run, own?.styleId)?.fontStrings.get(own, run) ?? new FontString(run.styles);
}
