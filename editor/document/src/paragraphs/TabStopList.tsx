/*
 * Shows tab stops as editable rows and reports each edit as a complete new array through
 * `onChange`. The list is controlled: the rows come from `stops` alone, so an edit becomes visible
 * once the parent passes the changed array back. The only local state is the index of the row
 * added last, which decides where the focus goes.
 */
import { Button, IconButton, Select, Typography } from "@zorvy/design-system";
import { unitRatios } from "@zorvy/utils";
import type { TabStop } from "@zorvy/zizove";
import { useState } from "react";
import { t } from "./dialogMessages.ts";
import { LengthField } from "./LengthField.tsx";
import { tabKindOf, tabKinds } from "./tabKinds.ts";
import { tabLeaders } from "./tabLeaders.ts";

/** Distance in pixels between the last tab stop and a new one. */
const NEW_STOP_DISTANCE = 2 * unitRatios.pixelsPerCentimeter;

interface TabStopListProps {
  /** `undefined` if the paragraphs have different tab stops. */
  stops: readonly TabStop[] | undefined;
  onChange(stops: TabStop[]): void;
}

/** A list of tab stops with one row for each. */
export function TabStopList({ stops, onChange }: TabStopListProps) {
  // Differing tab stops are treated like an empty list, so adding one then reports an array with
  // just that stop.
  const rows = stops ?? [];
  const [added, setAdded] = useState<number>();
  // The 0 keeps `Math.max` from returning -Infinity for an empty list. It also means that a new
  // stop never starts from a negative position: with a single stop at -40, it is placed at
  // `NEW_STOP_DISTANCE`.
  const last = Math.max(0, ...rows.map(({ pos }) => pos));
  return (
    <>
      {!rows.length && <Typography color="secondary">{t(stops ? "no_tabs" : "mixed_tabs")}</Typography>}
      {rows.map((stop, index) => {
        // Spreading the old stop first keeps the members that a field doesn't edit, so a new
        // position leaves the kind and the leader alone.
        const change = (more: Partial<TabStop>) => onChange(rows.with(index, { ...stop, ...more }));
        const isLabelHidden = index > 0;
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a row keeps its fields while its position is edited.
          <div key={index} className="zrv-tab-stop">
            <LengthField
              unit="cm"
              label={t("position")}
              testId="tab-position"
              isLabelHidden={isLabelHidden}
              isSigned
              autoFocus={index === added}
              value={stop.pos}
              onChange={(pos) => change({ pos })}
            />
            <Select
              label={t("tab_kind")}
              isLabelHidden={isLabelHidden}
              items={tabKinds.map((itemKey) => ({ itemKey, label: t(`tab_${itemKey}`) }))}
              selectedKey={tabKindOf(stop)}
              onChange={(val) => change({ val })}
            />
            <Select<string>
              {...tabLeaders}
              isLabelHidden={isLabelHidden}
              selectedKey={stop.leader ?? "none"}
              onChange={(leader) => change({ leader })}
            />
            <IconButton icon="delete" label={t("remove_tab")} onClick={() => onChange(rows.toSpliced(index, 1))} />
          </div>
        );
      })}
      <Button
        className="zrv-add-tab-stop"
        iconLeft="add"
        testId="add-tab-stop"
        onClick={() => {
          // The current length is the index that the appended stop will have, so its position
          // field mounts with the focus. The stop lies beyond all others, so it stays last even if
          // the parent sorts by position.
          setAdded(rows.length);
          onChange([...rows, { val: "left", pos: last + NEW_STOP_DISTANCE }]);
        }}
      >
        {t("add_tab")}
      </Button>
    </>
  );
}
