import { documentFocus, lazyComponent } from "@zorvy/editor-shared";
import { autorun } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { type KeyboardEvent, useLayoutEffect, useRef } from "react";
import { goToAddressOrName } from "../selection/goToRange.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";
import { t } from "./messages.ts";
import { RichTextInput } from "./RichTextInput.ts";
import { lineBottomAt } from "./textOffsets.ts";
import "./FormulaBar.css";

/** In pixels: how far the wheel must turn for the next line. */
const WHEEL_STEP = 20;

/** The name box, and the full text of the active cell. */
export function FormulaBar() {
  return (
    <div className="zrv-formula-bar">
      <NameBox />
      <div className="zrv-formula-input" ref={attachInput} />
      <Helper />
    </div>
  );
}

const FormulaHelper = lazyComponent(() => import("./FormulaHelper.tsx"), "FormulaHelper");

const Helper = observer(() => (formulaBarStore.isEditing && formulaBarStore.isFormula ? <FormulaHelper /> : null));

/** Shows the name or address of the selection, and selects a range that is typed into it. */
const NameBox = observer(() => {
  const title = formulaBarStore.formulaBarTitle;
  const input = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => {
    // An edit that moves the active cell doesn't replace the address that the user is typing.
    if (document.activeElement !== input.current) input.current!.value = title;
  });
  const handleKey = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key !== "Enter" && event.key !== "Escape") return;
    event.stopPropagation();
    if (event.key === "Enter") goToAddressOrName(event.currentTarget.value);
    event.currentTarget.value = formulaBarStore.formulaBarTitle;
    documentFocus.focus();
  };
  return (
    <input
      ref={input}
      className="zrv-name-box"
      aria-label={t("name_box")}
      spellCheck={false}
      defaultValue={title}
      onFocus={({ currentTarget }) => currentTarget.select()}
      onBlur={({ currentTarget }) => {
        currentTarget.value = formulaBarStore.formulaBarTitle;
      }}
      onKeyDown={handleKey}
    />
  );
});

/** The collapsed formula bar shows one line. While the text is edited in the cell, that is the line of the caret. */
function followCaret(holder: HTMLElement, text: HTMLElement): () => void {
  let frame = 0;
  const stop = autorun(() => {
    const { editMode, textInput, selection } = formulaBarStore;
    const before = editMode === "textComponent" ? textInput.slice(0, selection.end) : "";
    cancelAnimationFrame(frame);
    // The element must show the new text first. In the formula bar itself the browser scrolls to the caret.
    frame = requestAnimationFrame(() => {
      if (editMode === "formulaBar") return;
      const { clientHeight: height } = holder;
      const lines = before ? Math.round(lineBottomAt(text, before.length) / height) : 1;
      holder.scrollTop = (lines - 1 + (before.endsWith("\n") ? 1 : 0)) * height;
    });
  });
  return () => {
    stop();
    cancelAnimationFrame(frame);
  };
}

/** While the formula bar shows one line, the wheel scrolls by whole lines, also when it turns in small steps. */
function turnByLines(holder: HTMLElement): void {
  let turned = 0;
  holder.addEventListener(
    "wheel",
    (event) => {
      if (formulaBarStore.editMode === "formulaBar" || event.ctrlKey || event.metaKey) return;
      event.preventDefault();
      turned += event.deltaY;
      if (Math.abs(turned) < WHEEL_STEP) return;
      holder.scrollTop += Math.sign(turned) * holder.clientHeight;
      turned = 0;
    },
    { passive: false },
  );
}

function attachInput(holder: HTMLElement | null): (() => void) | undefined {
  if (!holder) return undefined;
  const input = new RichTextInput("formulaBar");
  input.element.ariaLabel = t("cell_text");
  holder.append(input.element);
  input.runInit();
  const stopFollowing = followCaret(holder, input.element);
  turnByLines(holder);
  return () => {
    stopFollowing();
    input.destroy();
    input.element.remove();
  };
}
