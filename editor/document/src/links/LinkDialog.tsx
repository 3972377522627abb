import { LinkEditor, type LinkValue, type MenuItem, modalStore, toastStore } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import { readAddress } from "@zorvy/editor-shared/links";
import { TextIdentity } from "@zorvy/zizove";
import { useEffect, useState } from "react";
import { PreservedRange } from "../editing/PreservedRange.ts";
import { contentOfField } from "../fields/fieldsAround.ts";
import { documentOutline } from "../outline/DocumentOutline.ts";
import { outlineRows } from "../outline/outlineRows.tsx";
import { editorSelection } from "../positions/EditorSelection.ts";
import { paragraphOf } from "../positions/positions.ts";
import { addressOf, findLinkDestination } from "./followLink.ts";
import { applyLink, selectedTarget } from "./linkActions.ts";
import { selectedHyperlink, textOfLink } from "./linksAt.ts";
import { t } from "./messages.ts";

/** The list key for the present target if that isn't a heading. */
const PRESENT_TARGET = "present";

/** Inserts a link at the selection, or edits the one that is there. */
export function LinkDialog() {
  const [{ value, places }] = useState(readLink);
  const [linked] = useState(() => new PreservedRange(editorSelection.first.from, editorSelection.last.to));
  useEffect(() => () => linked.release(), [linked]);
  const apply = ({ text, address, placeKey }: LinkValue) => {
    // Undo can restore the text, so the dialog stays open with the user's input.
    if (linked.isGone)
      return toastStore.create({ id: "link-without-text", feedback: "warning", title: t("text_is_gone") });
    if (linked.hasReturned) editorSelection.selectBetween(linked.from, linked.to);
    const heading = documentOutline.outlineList.find(({ id }) => id === placeKey);
    const isNew = !selectedHyperlink();
    modalStore.closeModal();
    actionTable.run(applyLink, "Popup", {
      url: !isNew && address === value.address ? undefined : address,
      paragraph: !isNew && placeKey === value.placeKey ? undefined : heading?.heading,
      text: text || (isNew ? (heading?.text ?? address?.replace(/^mailto:/, "")) : undefined),
    });
  };
  return (
    <LinkEditor value={value} placeLabel={t("heading")} places={places} readAddress={readAddress} onApply={apply} />
  );
}

function readLink(): { value: LinkValue; places: MenuItem[] } {
  const { outlineList } = documentOutline;
  const places = outlineRows(outlineList);
  const [link, target] = [selectedHyperlink(), selectedTarget()];
  if (!link || !target) return { value: { text: editorSelection.caret && "" }, places };
  // Changing the text would also replace pictures and tabs in the link, so it can't be edited then.
  const text = contentOfField(link).every(TextIdentity.is) ? textOfLink(link) : undefined;
  if (target.link) return { value: { text, address: addressOf(target) }, places };
  const position = findLinkDestination(target);
  const placeKey =
    outlineList.find(({ heading }) => position && heading === paragraphOf(position.cursor))?.id ?? PRESENT_TARGET;
  if (placeKey === PRESENT_TARGET) places.unshift({ itemKey: placeKey, label: position?.text || target.anchor });
  return { value: { text, placeKey }, places };
}
