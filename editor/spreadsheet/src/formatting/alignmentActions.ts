/*
 * Builds the actions and the menu that align cell contents and decide what happens to long text.
 * The current state is read from the active cell's style, while a change goes through changeCells
 * to all selected paths, so the active cell decides for the whole selection. The wrap toggle and
 * the wrapping menu both run setTextOverflow, which turns a mode into alignment properties.
 */
import { type Action, actionChoice, type Submenu } from "@zorvy/editor-shared";
import { setAlignment } from "@zorvy/sheet-operations";
import { changeCells } from "../editing/changeCells.ts";
import { selectedPaths } from "../selection/selectedPaths.ts";
import { activeCellStyleStore as active } from "./ActiveCellStyleStore.ts";
import { t } from "./messages.ts";

type AlignmentChange = Parameters<typeof setAlignment>[2];

/** Returns an action that sets an alignment property, or removes it if the active cell has it. */
const align = <Field extends keyof AlignmentChange>(
  look: Pick<Action, "name" | "label" | "icon" | "keys">,
  field: Field,
  value: AlignmentChange[Field],
): Action => {
  const isOn = () => (active.format?.alignment as AlignmentChange | undefined)?.[field] === value;
  return {
    ...look,
    edits: true,
    isActive: isOn,
    // The state is that of the active cell when the edit runs. If its horizontal alignment is
    // center, AlignCenter passes { horizontal: false } for all selected cells, and otherwise {
    // horizontal: "center" }.
    run: () =>
      void changeCells(look.name, selectedPaths(), (context, paths) =>
        setAlignment(context, paths, { [field]: isOn() ? false : value }),
      ),
  };
};

export const horizontalAlignments: readonly Action[] = [
  align({ name: "AlignLeft", label: t("align_left"), icon: "alignLeft" }, "horizontal", "left"),
  align(
    { name: "AlignCenter", label: t("align_center"), icon: "alignCenter", keys: ["Mod+Shift+KeyE"] },
    "horizontal",
    "center",
  ),
  align(
    { name: "AlignRight", label: t("align_right"), icon: "alignRight", keys: ["Mod+Shift+KeyR"] },
    "horizontal",
    "right",
  ),
];

export const verticalAlignments: readonly Action[] = [
  align({ name: "AlignTop", label: t("align_top"), icon: "alignTop" }, "vertical", "top"),
  align({ name: "AlignMiddle", label: t("align_middle"), icon: "alignMiddle" }, "vertical", "center"),
  align({ name: "AlignBottom", label: t("align_bottom"), icon: "alignBottom" }, "vertical", "bottom"),
];

/** The alignment properties for text that is wider than its cell. */
const OVERFLOWS = {
  overflow: { wrapText: false, clipText: false },
  wrap: { wrapText: true },
  clip: { clipText: true },
} as const satisfies Record<string, AlignmentChange>;

/**
 * Keyed like OVERFLOWS, because the menu looks up both by the same mode.
 */
const USES = { overflow: "TextOverlap", wrap: "TextWrap", clip: "TextClip" };

export const setTextOverflow: Action<keyof typeof OVERFLOWS> = {
  name: "SetTextOverflow",
  edits: true,
  run: (overflow) =>
    void changeCells("SetTextOverflow", selectedPaths(), (context, paths) =>
      setAlignment(context, paths, OVERFLOWS[overflow]),
    ),
};

/**
 * Wrapping wins if both properties are set, so wrapText and clipText together count as wrap. A
 * cell without alignment counts as overflow.
 */
function textOverflow(): keyof typeof OVERFLOWS {
  const { wrapText, clipText } = active.format?.alignment ?? {};
  return wrapText ? "wrap" : clipText ? "clip" : "overflow";
}

export const textWrap: Action = {
  name: "TextWrap",
  label: t("wrap"),
  icon: "wrapText",
  edits: true,
  isActive: () => textOverflow() === "wrap",
  // The change goes through setTextOverflow, so changeCells gets the name SetTextOverflow, not
  // TextWrap. From clip the toggle goes to wrap, and from wrap to overflow, never back to clip.
  run: (_, place) => setTextOverflow.run(textOverflow() === "wrap" ? "overflow" : "wrap", place),
};

export const wrappingMenu: Submenu = {
  name: "textWrapping",
  label: t("long_text"),
  icon: "wrapText",
  edits: true,
  entries: () =>
    (Object.keys(OVERFLOWS) as (keyof typeof OVERFLOWS)[]).map((overflow) =>
      actionChoice(setTextOverflow, overflow, {
        label: t(`text_${overflow}`),
        isSelected: overflow === textOverflow(),
        use: { specialTallyoNameForVoid: USES[overflow] },
      }),
    ),
};
