import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { runWithoutInvalidation } from "../../common/modelClock.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { type CharacterStyleSource, FontString } from "../fonts/FontString.ts";
import { findRunLayer } from "../styles/findRunLayer.ts";
import { getOwnRunProps } from "../styles/getOwnRunProps.ts";
import type { RunTreeStyle } from "../styles/RunTreeStyle.ts";
import { TextStyles } from "../styles/TextStyles.ts";

/** Returns the resolved formatting of a run. All runs with the same formatting share one object. */
export function findRenderStyle(run: ModelTreeNode & { readonly styles: RunTreeStyle }): FontString {
  const own = getOwnRunProps(run);
  return findRunLayer(run, own?.styleId)?.fontStrings.get(own, run) ?? new FontString(run.styles);
}

/** Returns the formatting that a run would have with the direct formatting `rPr`. */
export function findRenderStyleWith(run: ModelTreeNode, rPr: Snapshot): FontString {
  const layer = findRunLayer(run, rPr.styleId);
  let own: TextStyles | undefined;
  const styles: CharacterStyleSource = {
    getCharStyle(path) {
      // The record needs the run as its base to find the theme. It never becomes part of the document.
      own ??= runWithoutInvalidation(() => TextStyles.new({ rPr }).setBase(run, { isChange: false }));
      return own.getOwnCharStyle(path) ?? layer?.get(path);
    },
  };
  const formatting = layer?.fontStrings.get(rPr, { styles }) ?? new FontString(styles);
  own?.setBase(undefined, { isChange: false });
  return formatting;
}
