import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { makeQuietly } from "../../common/modelClock.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { type CharacterStyles, FontString } from "../fonts/FontString.ts";
import { ownRunProps } from "../styles/ownRunProps.ts";
import type { RunTreeStyle } from "../styles/RunTreeStyle.ts";
import { runLayer } from "../styles/runLayer.ts";
import { TextStyles } from "../styles/TextStyles.ts";

/** How the text of a run is drawn. All texts that look the same share one object. */
export function findRenderStyle(run: ModelTreeNode & { readonly styles: RunTreeStyle }): FontString {
  const own = ownRunProps(run);
  return runLayer(run, own?.styleId)?.fontStrings.get(own, run) ?? new FontString(run.styles);
}

/** How text would be drawn in the place of a run, if that said `rPr` of itself instead of what it does. */
export function findRenderStyleWith(run: ModelTreeNode, rPr: Snapshot): FontString {
  const layer = runLayer(run, rPr.styleId);
  let own: TextStyles | undefined;
  const styles: CharacterStyles = {
    getCharStyle(path) {
      // The record finds the theme through the run, and is no part of the document.
      own ??= makeQuietly(() => TextStyles.new({ rPr }).setBase(run, { isChange: false }));
      return own.getOwnCharStyle(path) ?? layer?.get(path);
    },
  };
  const look = layer?.fontStrings.get(rPr, { styles }) ?? new FontString(styles);
  own?.setBase(undefined, { isChange: false });
  return look;
}
