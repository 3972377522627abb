import { ComplexFieldHyperlinkIdentity, TocIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { StyleClass } from "../documentStyles/StyleClass.ts";
import type { StyleLayer } from "./StyleLayer.ts";
import type { TreeBaseStyle } from "./TreeBaseStyle.ts";

/**
 * Returns the formatting that a run inherits: that of its paragraph, or of the paragraph that determines the formatting
 * if a revision displays several as one.
 */
export function inheritedStylesOfRun(run: ModelTreeNode): TreeBaseStyle | undefined {
  const parent = run.effectiveParent as { effectiveStyles?: TreeBaseStyle; styles?: TreeBaseStyle } | undefined;
  return parent?.effectiveStyles ?? parent?.styles;
}

/** Returns the formatting of a run that only has this character style, or none. */
export function findRunLayer(run: ModelTreeNode, styleId: string | undefined): StyleLayer | undefined {
  const around = inheritedStylesOfRun(run);
  if (!styleId) return around?.runLayer;
  const layer = around?.layer("rPr");
  const style = layer && run.root.styles?.getById(styleId);
  return style && !isLinkInToc(run, style) ? layer.with(style) : layer;
}

/**
 * Whether a run is a link in a table of contents. Such links are formatted like other entries, and not with the link
 * style.
 */
export function isLinkInToc(run: ModelTreeNode, style: StyleClass | undefined): boolean {
  if (!style || !run.hasAnchorMeta) return false;
  const { styles } = run.root;
  if (style !== styles?.find("Hyperlink") && style !== styles?.find("FollowedHyperlink")) return false;
  return run.anchorMeta.has(ComplexFieldHyperlinkIdentity.is) && run.anchorMeta.has(TocIdentity.is);
}
