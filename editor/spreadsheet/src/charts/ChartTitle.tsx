/*
 * Lays a frame over the title of the selected chart, through a portal into the container that
 * `chartTitleStore` owns. The state of that store decides what is inside: nothing while the title
 * is selected, a text field while it is edited. A typed character switches from the first to the
 * second, the written text goes to `chartSettingsStore`, and losing focus makes the title idle
 * again.
 */
import { documentFocus } from "@zorvy/editor-shared";
import type { ChartText } from "@zorvy/grid";
import { observer } from "@zorvy/signals/react";
import { type CSSProperties, useEffect, useLayoutEffect, useRef } from "react";
import { createPortal, flushSync } from "react-dom";
import { useTextDraft } from "../fields/useTextDraft.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { chartSettingsStore } from "./ChartSettingsStore.ts";
import { chartTitleStore, MAX_TITLE_LENGTH } from "./ChartTitleStore.ts";
import { t } from "./messages.ts";
import "./ChartTitle.css";

/** The frame around the selected title of a chart, and the field that edits the title in place. */
export const ChartTitle = observer(() => {
  const { state, title, box, element } = chartTitleStore;
  // The store creates the container once and keeps it, so unmounting must detach it from the page.
  useEffect(() => () => chartTitleStore.element.remove(), []);
  useEffect(() => {
    // The field must open before the browser inserts the first typed character.
    const type = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
      // A key that types has a one-character name, unlike "Enter" or "F2". "Dead" (accents) and
      // "Process" (input methods) have no character yet, but begin text. Ctrl+B has a
      // one-character name too, so the modifiers are checked.
      const writes = (key.length === 1 || key === "Dead" || key === "Process") && !ctrlKey && !metaKey && !altKey;
      // Read from the store at each key press, because the listener is added once and would keep
      // the `state` of the first render.
      const isSelected = chartTitleStore.state === "selected" && documentFocus.hasFocus;
      if (writes && isSelected) flushSync(() => chartTitleStore.edit());
    };
    window.addEventListener("keydown", type, { capture: true });
    return () => window.removeEventListener("keydown", type, { capture: true });
  }, []);
  if (!title || !box) return null;
  const { zoom } = scrollStore;
  // Only the position is multiplied by the zoom, because `scale` already enlarges the size. At
  // zoom 2, a box with x 10 and width 100 gets left 20 and keeps width 100, which is drawn as 200.
  const style = { left: box.x * zoom, top: box.y * zoom, width: box.width, minHeight: box.height, scale: `${zoom}` };
  return createPortal(
    <div className="zrv-chart-title" style={style}>
      {state === "editing" && <TitleField title={title} />}
    </div>,
    element,
  );
});

function TitleField({ title: { text, font, align } }: { title: ChartText }) {
  const field = useRef<HTMLTextAreaElement>(null);
  const { value, onChange, onBlur, onKeyDown } = useTextDraft(
    text,
    (written) => chartSettingsStore.changeTitle(written, "Canvas"),
    { hasLines: true },
  );
  // Selects the old title, so that the first character replaces it. The second attempt is skipped
  // if the field has focus by then, since it would select text that is already typed.
  useLayoutEffect(() => {
    field.current?.select();
    // A title that wasn't selected before is positioned only in the next frame.
    const frame = requestAnimationFrame(() => field.current?.matches(":focus") || field.current?.select());
    return () => cancelAnimationFrame(frame);
  }, []);
  const style: CSSProperties = {
    fontFamily: JSON.stringify(font.family),
    fontSize: `${font.size}pt`,
    fontWeight: font.isBold ? "bold" : "normal",
    fontStyle: font.isItalic ? "italic" : "normal",
    textDecoration: font.isUnderlined ? "underline" : "none",
    textAlign: align,
    color: font.color,
    background: chartSettingsStore.chart?.options.chartArea.backgroundColor,
  };
  return (
    <textarea
      ref={field}
      aria-label={t("title")}
      data-testid="chart-title-in-place"
      rows={1}
      maxLength={MAX_TITLE_LENGTH}
      style={style}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      onBlur={() => {
        // The draft handles the blur first, because `leave` makes the state idle, which removes
        // this field.
        onBlur();
        chartTitleStore.leave();
      }}
      onKeyDown={(event) => {
        onKeyDown(event);
        if (event.key !== "Tab") return;
        // Keeps Tab from moving to the next control of the page. The focus goes back to the
        // document instead.
        event.preventDefault();
        documentFocus.focus();
      }}
    />
  );
}
