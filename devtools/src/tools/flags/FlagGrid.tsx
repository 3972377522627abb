import { FeatureFlagKey, HIDDEN_FLAG_PREFIX } from "@zorvy/constants";
import { Alert, Checkbox, EmptyPanel, Link, TextField } from "@zorvy/design-system";
import { featureFlags } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { platformFlags } from "@zorvy/utils";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { findFlags } from "./findFlags.ts";
import { mapFlagsToPrefixes } from "./mapFlagsToPrefixes.ts";
import "./FlagGrid.css";
import { initialState } from "@zorvy/desktop-ipc";

const WRITABLE = "input:not([type=checkbox], [type=radio]), textarea, [contenteditable]";
const MOD = platformFlags.isMacOS ? "Cmd" : "Ctrl";

/**
 * Lists all feature flags. The focus stays in the search field, whose keys move the selection, also after a click
 * elsewhere in the tool window.
 */
export const FlagGrid = observer(() => {
  const [query, setQuery] = useState("");
  /** `undefined` until a key moves the selection. */
  const [selection, setSelection] = useState<number>();
  const grid = useRef<HTMLUListElement>(null);
  const panel = useRef<HTMLElement>(null);
  const showsUnsupported = featureFlags.isOn(FeatureFlagKey.DEVTOOLS_SHOW_UNSUP);
  const flags = flagsFor(query, showsUnsupported);
  const roots = mapFlagsToPrefixes(featureFlags.flagList);
  const selected = selection === undefined ? undefined : Math.min(selection, flags.length - 1);

  // biome-ignore lint/correctness/useExhaustiveDependencies: The selection decides what is in view.
  useEffect(() => {
    grid.current?.querySelector("[data-features-selected]")?.scrollIntoView({ block: "nearest" });
  }, [selected]);

  useEffect(() => {
    const place = panel.current!.closest<HTMLElement>("[data-floating-window]")!;
    place.addEventListener("mousedown", keepFocusInField, { capture: true });
    return () => place.removeEventListener("mousedown", keepFocusInField, { capture: true });
  }, []);

  const search = (text: string) => {
    setQuery(text);
    if (selection) setSelection(0);
  };

  const handleKey = (event: KeyboardEvent) => {
    const step = stepOf(event, grid.current);
    if (step === undefined) return;
    event.preventDefault();
    event.stopPropagation();
    if (selected === undefined) setSelection(0);
    else if (!flags.length) return;
    else if (step) setSelection((flags.length + selected + step) % flags.length);
    else featureFlags.toggleFlag(flags[selected]!);
  };

  return (
    <search ref={panel} className="zrv-devtools-flags">
      <TextField
        type="search"
        label="feature search"
        isLabelHidden
        placeholder="Поиск фичи..."
        autoFocus
        value={query}
        onChange={search}
        onKeyDown={handleKey}
      />
      {featureFlags.needRefresh && <Alert tone="info" subtitle="Refresh page to see changes" />}
      {flags.length ? (
        <ul ref={grid} style={{ columnWidth: `calc(${Math.max(...flags.map(({ length }) => length))}ch + 3.5rem)` }}>
          {flags.map((flag, index) => (
            <li key={flag} title={roots.get(flag)} data-features-selected={index === selected || undefined}>
              <Checkbox
                label={flag}
                isSelected={featureFlags.isOn(flag)}
                onChange={() => featureFlags.toggleFlag(flag)}
              />
              <TicketLink flag={flag} />
            </li>
          ))}
        </ul>
      ) : (
        <EmptyPanel icon="search" text="No flags found" />
      )}
      <footer>
        <Checkbox
          label="Show unsupported flags"
          isSelected={showsUnsupported}
          onChange={() => featureFlags.toggleFlag(FeatureFlagKey.DEVTOOLS_SHOW_UNSUP)}
        />
        <span>
          <kbd>Tab</kbd> / <kbd>Shift + Tab</kbd> and <kbd>{MOD} + Arrows</kbd> to navigate, <kbd>Enter</kbd> to toggle
        </span>
      </footer>
    </search>
  );
});

function TicketLink({ flag }: { flag: string }) {
  const address = flagTicketUrl(flag);
  return address && <Link href={address}>ticket</Link>;
}

/** The last one may be the text that the developer has entered, for flags that the build doesn't contain. */
function flagsFor(query: string, showsUnsupported: boolean): string[] {
  const keys = featureFlags.flagList.filter(
    (flag) => !flag.startsWith(HIDDEN_FLAG_PREFIX) && (showsUnsupported || !featureFlags.isUnsupported(flag)),
  );
  const found = findFlags(keys, query);
  const typed = query.replace(/[\s,;]+/g, "");
  const isNew = showsUnsupported && typed && !keys.some((flag) => flag.toLowerCase() === typed.toLowerCase());
  return isNew ? [...found, typed] : found;
}

/**
 * Returns by how many flags a key moves the selection: 0 for the key that toggles a flag, and `undefined` for keys that
 * the search field handles.
 */
function stepOf({ key, shiftKey, metaKey, ctrlKey }: KeyboardEvent, grid: HTMLElement | null): number | undefined {
  if (key === "Enter") return 0;
  if (key === "Tab") return shiftKey ? -1 : 1;
  if (!metaKey && !ctrlKey) return;
  if (key === "ArrowDown") return 1;
  if (key === "ArrowUp") return -1;
  if (key === "ArrowRight") return columnLengthOf(grid);
  if (key === "ArrowLeft") return -columnLengthOf(grid);
}

/** The number of columns depends on the width. */
function columnLengthOf(grid: HTMLElement | null): number {
  const cells = [...(grid?.children ?? [])] as HTMLElement[];
  return cells.filter(({ offsetLeft }) => offsetLeft === cells[0]!.offsetLeft).length;
}

function keepFocusInField(event: MouseEvent): void {
  if (!(event.target as Element).closest(WRITABLE)) event.preventDefault();
}

/**
 * Returns the address of a flag's ticket if the flag contains a ticket number and the build has the tracker's address.
 */
function flagTicketUrl(flag: string): string | undefined {
  const place = initialState().devtools?.tickets;
  const ticket = /[A-Z][A-Z\d]*-\d+/.exec(flag)?.[0];
  return place && ticket && place + ticket;
}
