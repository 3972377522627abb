import { logger } from "@zorvy/signals";
import { isTextNodeBase, type ParagraphNode, type TextNodeBase } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { isSameData } from "../editing/canJoin.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { characterBefore, paragraphOf } from "../places/places.ts";
import { leavesIn } from "../places/selectedNodes.ts";

/** The properties that a style takes over. Each member of an indent or a spacing is inherited by itself. */
const taken = {
  rPr: "rFonts sz b i u strike caps vertAlign color shd spacing w position bdr effect".split(" "),
  pPr: [
    ..."jc keepLines keepNext pageBreakBefore widowControl contextualSpacing outlineLvl tabs shd pBdr numPr".split(" "),
    ..."start end firstLineHanging".split(" ").map((member) => `ind.${member}`),
    ..."before after beforeLines afterLines beforeAutospacing afterAutospacing line lineRule"
      .split(" ")
      .map((member) => `spacing.${member}`),
  ],
};

/** Makes a style look like the first selected text and its paragraph. In what it does already, it goes on following its base. */
export const redefineStyleFromSelection = command(
  { actionName: "redefineStyleFromSelection", revisionsNotSupported: true },
  (styleId: string) => {
    const { document } = commandManager;
    const style = document.styles.getById(styleId);
    if (!style) return logger.warn("attempt to update not existing style", "action", { additional: { styleId } });
    const text = firstSelectedText();
    const sources = { rPr: text.styles, pPr: paragraphOf({ node: text, index: 0 }).effectiveStyles };
    const changes = (style.type === "paragraph" ? (["rPr", "pPr"] as const) : (["rPr"] as const)).flatMap((group) =>
      taken[group].flatMap((path) => {
        const value = sources[group].lookUp(group, path);
        const isSame = isSameData(value, style.lookUp(group, path) ?? document.styles.layer(group).get(path));
        return isSame ? [] : [{ value, path: [group, ...path.split(".")] }];
      }),
    );
    for (const { value, path } of changes) {
      edit().setNodeAsProperty(document, value, ["styles", "collection", styleId, "ownStyles", ...path]);
    }
  },
);

/** At a caret, the text that typing would go on with. */
function firstSelectedText(): TextNodeBase {
  const { caret, first } = editorSelection;
  let last = caret && characterBefore(caret)?.from.node;
  if (isTextNodeBase(last)) return last;
  for (last of leavesIn(first)) if (isTextNodeBase(last)) return last;
  return (last!.parent as ParagraphNode).glyphNode;
}
