/*
 * Lets the user edit paper, margins and columns, and applies the edits to one section or the whole
 * document. The fields show the current section's geometry with the pending edits on top, while
 * only those edits are kept as the change. Each group of fields reports partial changes, which are
 * merged by part. On applying, `changeGeometry` gets the sections of the chosen scope and either
 * changes them all or returns a fault, which keeps the dialog open.
 */
import {
  Alert,
  Checkbox,
  FieldRow,
  FormDialog,
  modalStore,
  NumberField,
  RadioGroup,
  Select,
  useFormChanges,
} from "@zorvy/design-system";
import { papers } from "@zorvy/editor-shared";
import type { SectionNode } from "@zorvy/zizove";
import { useState } from "react";
import { LengthField } from "../paragraphs/LengthField.tsx";
import { keepSelectionInPlace } from "../selection/screen/keepReadingPosition.ts";
import { changeGeometry } from "./changeGeometry.ts";
import {
  type GeometryChange,
  type GeometryFault,
  geometryOf,
  MAX_PAGE_COLUMNS,
  type PageGeometry,
} from "./geometry.ts";
import { t } from "./messages.ts";
import { findPaper, type Orientation, orientationOf, rotatePage } from "./presets.ts";
import { ScopeField } from "./ScopeField.tsx";
import { currentSection, type Scope, sectionsIn, selectedSections } from "./sections.ts";

/**
 * `value` is the complete part to show, but `onChange` takes only the settings that were edited.
 */
interface PartProps<Part extends keyof PageGeometry> {
  value: PageGeometry[Part];
  onChange(change: Partial<PageGeometry[Part]>): void;
}

/**
 * Changes page size, margins and columns. Only applies the settings that the user has changed, so all other differences
 * between sections remain.
 */
export function PageSetupDialog() {
  const [scope, setScope] = useState<Scope>("section");
  const { changed, change, latest } = useFormChanges<GeometryChange>();
  // Stays visible until the next attempt. If it disappeared when a field loses the focus, the button would move away
  // from the pointer.
  const [fault, setFault] = useState<GeometryFault>();
  // Pending edits are laid over the stored geometry, so fields that depend on each other, such as
  // paper and orientation, agree before anything is applied.
  const geometry = geometryOf(currentSection(), changed);

  const partProps = <Part extends keyof PageGeometry>(part: Part): PartProps<Part> => ({
    value: geometry[part],
    // Merges with earlier edits of the same part. Editing the top and then the left margin gives a
    // `pgMar` with just these two. Spreading `value` here instead would write the current
    // section's other margins to all sections.
    onChange: (more) => change({ [part]: { ...latest()[part], ...more } }),
  });
  // Sections that are only included because they share a page keep their columns.
  const changeOf = (section: SectionNode) =>
    scope === "document" || selectedSections().includes(section) ? latest() : { ...latest(), cols: undefined };
  const apply = () => {
    keepSelectionInPlace();
    // Without edits, no command runs and the dialog just closes. A refusal means that no section
    // was changed, so the user can correct the values and try again.
    const refusal = Object.keys(latest()).length ? changeGeometry(sectionsIn(scope), changeOf) : undefined;
    if (refusal) setFault(refusal);
    else modalStore.closeModal();
  };

  return (
    <FormDialog title={t("title")} testId="page-setup-dialog" onApply={apply}>
      <Margins {...partProps("pgMar")} />
      <Paper {...partProps("pgSz")} />
      <Columns {...partProps("cols")} />
      <ScopeField scope={scope} onChange={setScope} />
      {fault && <Alert tone="danger" subtitle={t(fault)} testId="page-setup-fault" ref={reveal} />}
    </FormDialog>
  );
}

/**
 * Brings a fault into view when it appears at the end of a long form. React passes null when it is
 * removed. The function is declared outside the component so that it stays the same between
 * renders; a new one would be called, and would scroll, after each render.
 */
function reveal(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: "nearest" });
}

/**
 * Shows opposite margins side by side. The first side of each pair is unique, so it serves as the
 * row's key.
 */
function Margins({ value, onChange }: PartProps<"pgMar">) {
  const rows = [
    ["top", "bottom"],
    ["left", "right"],
    ["header", "footer"],
  ] as const;
  return rows.map((sides) => (
    <FieldRow key={sides[0]}>
      {sides.map((side) => (
        <LengthField
          key={side}
          label={t(`margin_${side}`)}
          testId={`margin-${side}`}
          unit="cm"
          isSigned={value[side] < 0}
          value={value[side]}
          onChange={(length) => onChange({ [side]: length })}
        />
      ))}
    </FieldRow>
  ));
}

/**
 * `custom` is listed only while the size matches no known paper, and choosing it changes nothing.
 * Choosing a paper keeps the current orientation, and choosing an orientation turns the current
 * size, even a custom one.
 */
function Paper({ value, onChange }: PartProps<"pgSz">) {
  type Name = keyof typeof papers | "custom";
  const orientation = orientationOf(value);
  const paper = findPaper(value);
  const names = Object.keys(papers) as Name[];
  return (
    <>
      <FieldRow>
        <Select<Name>
          label={t("size")}
          testId="paper"
          items={[...names, ...(paper ? [] : ["custom" as const])].map((itemKey) => ({
            itemKey,
            label: itemKey === "custom" ? t("custom") : itemKey,
          }))}
          selectedKey={paper ?? "custom"}
          onChange={(name) => name !== "custom" && onChange(rotatePage(papers[name], orientation))}
        />
        <RadioGroup<Orientation>
          label={t("orientation")}
          view="segments"
          items={(["portrait", "landscape"] as const).map((itemKey) => ({
            itemKey,
            label: t(itemKey),
            testId: itemKey,
          }))}
          selectedKey={orientation}
          onChange={(wanted) => onChange(rotatePage(value, wanted))}
        />
      </FieldRow>
      <FieldRow>
        <LengthField label={t("width")} unit="cm" value={value.w} onChange={(w) => onChange({ w })} />
        <LengthField label={t("height")} unit="cm" value={value.h} onChange={(h) => onChange({ h })} />
      </FieldRow>
    </>
  );
}

/**
 * Changing the number or the gap makes unequal columns equal, because `changeGeometry` then
 * discards their separate widths. Changing only the line keeps them.
 */
function Columns({ value: { num, space, sep }, onChange }: PartProps<"cols">) {
  // A single column has no neighbour, so the gap and the line have no effect.
  const isDisabled = num < 2;
  return (
    <>
      <FieldRow>
        <NumberField
          label={t("columns")}
          testId="columns"
          min={1}
          max={MAX_PAGE_COLUMNS}
          decimals={0}
          value={num}
          onChange={(num) => onChange({ num })}
        />
        <LengthField
          label={t("column_gap")}
          unit="cm"
          isDisabled={isDisabled}
          value={space}
          onChange={(space) => onChange({ space })}
        />
      </FieldRow>
      <Checkbox
        label={t("column_line")}
        isDisabled={isDisabled}
        isSelected={sep}
        onChange={(sep) => onChange({ sep })}
      />
    </>
  );
}
