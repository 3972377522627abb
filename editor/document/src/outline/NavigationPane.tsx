/*
 * Shows the document's headings as a navigation list and keeps it in step with the caret. A
 * computed snapshot of the outline drives rendering, while pointer and focus events write the
 * hovered item to `documentOutline` for use outside the pane. Rows and outline items are matched
 * by index, so both must keep the same order.
 */
import { NavigationList, Typography } from "@zorvy/design-system";
import { documentFocus } from "@zorvy/editor-shared";
import { compareStructural, computed } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { type SyntheticEvent, useEffect, useRef } from "react";
import { fileStore } from "../FileStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { documentOutline, outlineIndexAt } from "./DocumentOutline.ts";
import { t } from "./messages.ts";
import { outlineRows } from "./outlineRows.tsx";

/** Typing between the headings doesn't rerender the pane. */
const outline = computed(readOutline, { equals: compareStructural });

/** Lists the headings of the document and marks the one above the caret. A click moves the caret to a heading. */
export const NavigationPane = observer(() => {
  const list = useRef<HTMLDivElement>(null);
  const { headings, current } = outline.get();
  const currentId = headings[current]?.id;
  // Depends on the id, so the list scrolls when the caret enters another heading's part, not on
  // every render.
  useEffect(() => {
    if (currentId) list.current?.querySelector("[aria-current]")?.scrollIntoView({ block: "nearest" });
  }, [currentId]);
  // The hovered item lives outside the component and would otherwise stay set after the pane is
  // closed.
  useEffect(() => stopHovering, []);
  if (!headings.length) return <Typography color="secondary">{t("no_headings")}</Typography>;

  const items = outlineRows(headings).map((row, index) => ({
    ...row,
    isSelected: index === current,
    attributes: { "data-heading": String(index) },
    onAction() {
      documentOutline.outlineList[index]?.onClick();
      documentFocus.focus();
    },
  }));
  return (
    <div
      ref={list}
      role="none"
      onPointerOver={hover}
      onFocus={hover}
      onPointerLeave={stopHovering}
      onBlur={({ currentTarget }) => currentTarget.matches(":hover") || stopHovering()}
    >
      <NavigationList label={t("navigation")} items={items} />
    </div>
  );
});

function readOutline() {
  fileStore.document!.observeChanges();
  const { outlineList } = documentOutline;
  const { node } = editorSelection.first.from;
  // Copies plain values, since the structural comparison can then detect whether anything shown
  // has changed. With a local root the node isn't in the body, so -1 marks no row.
  return {
    headings: outlineList.map(({ id, lvl, mark, text }) => ({ id, lvl, mark, text })),
    current: node.hasLocalRoot ? -1 : outlineIndexAt(outlineList, node),
  };
}

function hover({ target }: SyntheticEvent): void {
  // Events come from inner elements too, so the row is searched upwards. Between rows there is
  // none, which clears the highlight.
  const row = (target as Element).closest<HTMLElement>("[data-heading]");
  documentOutline.hovered = row ? documentOutline.outlineList[Number(row.dataset.heading)] : undefined;
}

function stopHovering(): void {
  documentOutline.hovered = undefined;
}
