import { toA1Text } from "@zorvy/ranges";
import { observer } from "@zorvy/signals/react";
import { selectionStore } from "../grid/SelectionStore.ts";
import { t } from "./messages.ts";
import { RichTextInput } from "./RichTextInput.ts";
import "./FormulaBar.css";

/** What is selected, and the whole text of the active cell. */
export function FormulaBar() {
  return (
    <div className="zrv-formula-bar">
      <NameBox />
      <div className="zrv-formula-input" ref={attachInput} />
    </div>
  );
}

const NameBox = observer(() => <output className="zrv-name-box">{toA1Text(selectionStore.activeCell)}</output>);

function attachInput(holder: HTMLElement | null): (() => void) | undefined {
  if (!holder) return undefined;
  const input = new RichTextInput("formulaBar");
  input.element.ariaLabel = t("cell_text");
  holder.append(input.element);
  input.runInit();
  return () => {
    input.destroy();
    input.element.remove();
  };
}
