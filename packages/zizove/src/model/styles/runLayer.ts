import { ComplexFieldHyperlinkIdentity, TocIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { StyleClass } from "../documentStyles/StyleClass.ts";
import type { StyleLayer } from "./StyleLayer.ts";
import type { TreeBaseStyle } from "./TreeBaseStyle.ts";

/**
 * What a run takes after: its paragraph, or the one whose formatting that paragraph is displayed with because a tracked
 * change has joined them.
 */
export function stylesAroundRun(run: ModelTreeNode): TreeBaseStyle | undefined {
  const parent = run.effectiveParent as { effectiveStyles?: TreeBaseStyle; styles?: TreeBaseStyle } | undefined;
  return parent?.effectiveStyles ?? parent?.styles;
}

/** What a run looks like that names this character style, or none, and says nothing else. */
export function runLayer(run: ModelTreeNode, styleId: string | undefined): StyleLayer | undefined {
  const around = stylesAroundRun(run);
  if (!styleId) return around?.runLayer;
  const layer = around?.layer("rPr");
  const style = layer && run.root.styles?.getById(styleId);
  return style && !isLinkInToc(run, style) ? layer.with(style) : layer;
}

/** Links in a table of contents look like the entries that they are, not like links. */
export function isLinkInToc(run: ModelTreeNode, style: StyleClass | undefined): boolean {
  if (!style || !run.hasAnchorMeta) return false;
  const { styles } = run.root;
  if (style !== styles?.find("Hyperlink") && style !== styles?.find("FollowedHyperlink")) return false;
  return run.anchorMeta.has(ComplexFieldHyperlinkIdentity.is) && run.anchorMeta.has(TocIdentity.is);
}
