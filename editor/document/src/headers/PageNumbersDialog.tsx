/*
 * Shows a form for page numbers and applies it to the sections in the chosen scope. The initial
 * values are read from the first of these sections, and the user's edits are kept apart and laid
 * over them. Changing the scope therefore reads new present values while the edits stay on top.
 * Nothing in the document changes until the form is applied.
 */
import { activeHeaderFooter } from "@zorvy/core";
import { Checkbox, FormDialog, modalStore, NumberField, RadioGroup, useFormChanges } from "@zorvy/design-system";
import { headerFooterKinds, type ParagraphNode, type SectionNode } from "@zorvy/zizove";
import { useState } from "react";
import { ScopeField } from "../pageSetup/ScopeField.tsx";
import { type Scope, sectionsIn } from "../pageSetup/sections.ts";
import { t as paragraphText } from "../paragraphs/messages.ts";
import { settingsOf } from "../paragraphs/ParagraphSettings.ts";
import { findStory } from "./headerFooterParts.ts";
import { hasPageNumber, insertPageNumbers, type PageNumberOptions, pageNumberFieldsIn } from "./insertPageNumbers.ts";
import { t } from "./messages.ts";

/** The largest start number that other applications accept. */
const MAX_START_NUMBER = 32_767;

/**
 * The keys serve as segment order, message keys and the values compared with a paragraph's
 * textAlign, so they must match all three.
 */
const alignmentIcons = { start: "alignLeft", center: "alignCenter", end: "alignRight" } as const;
const alignments = Object.keys(alignmentIcons) as (keyof typeof alignmentIcons)[];

/** Adds page numbers, or changes the existing ones. */
export function PageNumbersDialog() {
  const [scope, setScope] = useState<Scope>("document");
  const { changed, change, latest } = useFormChanges<PageNumberOptions>();
  const sections = sectionsIn(scope);
  // The first section stands for the whole scope, even if later ones differ. The scope must
  // contain at least one section.
  const present = optionsOf(sections[0]!);
  // A key that is present in the edits wins even if its value is undefined. With a present start
  // of 5, an edit of { start: undefined } leaves the restart box unchecked.
  const { place, alignment, isOnFirstPage, start } = { ...present, ...changed };

  const apply = () => {
    modalStore.closeModal();
    // Both the complete options and the bare edits are passed, so values the user touched remain
    // distinguishable from those merely read from the first section.
    insertPageNumbers(sections, { ...present, ...latest() }, latest());
  };

  return (
    <FormDialog title={t("numbers")} testId="page-numbers-dialog" onApply={apply}>
      <RadioGroup
        label={t("place")}
        view="row"
        items={headerFooterKinds.map((itemKey) => ({ itemKey, label: t(`at_${itemKey}`), testId: itemKey }))}
        selectedKey={place}
        onChange={(position) => change({ place: position })}
      />
      <RadioGroup
        label={paragraphText("alignment")}
        view="segments"
        items={alignments.map((itemKey) => ({
          itemKey,
          label: paragraphText(itemKey),
          icon: alignmentIcons[itemKey],
          testId: `align-${itemKey}`,
        }))}
        selectedKey={alignment}
        onChange={(alignment) => change({ alignment })}
      />
      <Checkbox
        label={t("on_first_page")}
        testId="on-first-page"
        isSelected={isOnFirstPage}
        onChange={(isOnFirstPage) => change({ isOnFirstPage })}
      />
      <Checkbox
        label={t("restart")}
        testId="restart"
        isSelected={start !== undefined}
        onChange={(restarts) => change({ start: restarts ? 1 : undefined })}
      />
      <NumberField
        label={t("start")}
        testId="start"
        min={0}
        max={MAX_START_NUMBER}
        decimals={0}
        isDisabled={start === undefined}
        value={start}
        onChange={(start) => change({ start })}
      />
      <ScopeField scope={scope} onChange={setScope} />
    </FormDialog>
  );
}

/** Returns the present page number settings of a section, or the defaults if it has no page numbers. */
function optionsOf(section: SectionNode): PageNumberOptions {
  const hasNumberAt = (position: PageNumberOptions["place"], page: "default" | "first") =>
    hasPageNumber(findStory(section, position, page));
  const { kind: active } = activeHeaderFooter;
  // The area being edited is tried first, so if both header and footer have numbers, the dialog
  // describes the one the user is in. Its second occurrence in the list is harmless, because find
  // stops at the first match.
  const places = active ? [active, ...headerFooterKinds] : headerFooterKinds;
  const position = places.find((kind) => hasNumberAt(kind, "default")) ?? active ?? "footer";
  // The first number field's paragraph supplies the alignment. Without a field this is undefined,
  // and the alignment falls back to "center", as it does for a textAlign that isn't among the
  // three choices.
  const paragraph = pageNumberFieldsIn(findStory(section, position, "default"))[0]?.parent as ParagraphNode | undefined;
  return {
    place: position,
    alignment: alignments.find((name) => paragraph && name === settingsOf(paragraph).textAlign) ?? "center",
    isOnFirstPage: !section.getTitlePg() || hasNumberAt(position, "first"),
    start: section.getPgNumType()?.start,
  };
}
