import { Icon } from "@zorvy/design-system";
import { documentFocus } from "@zorvy/editor-shared";
import { AI_FUNCTION, formulaSeparatorsOf, functionNamed } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { observer } from "@zorvy/signals/react";
import { clamp } from "@zorvy/utils";
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";
import { formulaHelperStore } from "./FormulaHelperStore.ts";
import { t } from "./messages.ts";
import { lineBottomAt } from "./textOffsets.ts";
import { visibleParameters } from "./visibleParameters.ts";
import "./FormulaHelper.css";

const GAP = 4;

/** The panel below the input of a formula: suggestions for the typed name, or the function at the caret. */
export const FormulaHelper = observer(() => {
  const { suggestions, call } = formulaHelperStore;
  if (suggestions.length)
    return (
      <Panel>
        <Suggestions />
      </Panel>
    );
  return call ? (
    <Panel>
      <Signature />
    </Panel>
  ) : null;
});

/** Opens below the input, or above it if there is more space. The input keeps the focus. */
const Panel = observer(({ children }: { children: ReactNode }) => {
  const panel = useRef<HTMLDivElement>(null);
  // Scrolling moves the input together with its cell.
  void [scrollStore.currentScroll, scrollStore.zoom, scrollStore.size];
  const isCellShown = formulaBarStore.currentCell[0] === sheetsStore.activeSheetIndex;
  useLayoutEffect(() => {
    const element = document.activeElement as HTMLElement | null;
    const { style, offsetHeight, offsetWidth } = panel.current!;
    if (!element) return;
    if (!isCellShown) {
      // The cell is on another sheet, so the formula is visible only in the formula bar. The panel opens at the right,
      // because most sheets have their data at the left.
      const { right, top } = documentFocus.pane!.getBoundingClientRect();
      style.left = `${right - offsetWidth - GAP}px`;
      style.top = `${top + GAP}px`;
      return;
    }
    const input = element.getBoundingClientRect();
    // In a high cell, the text is at the top.
    const bottom = Math.min(input.top + lineBottomAt(element, Number.POSITIVE_INFINITY), input.bottom);
    const isBelow = bottom + GAP + offsetHeight < innerHeight || input.top < innerHeight / 2;
    style.left = `${Math.max(Math.min(input.left, innerWidth - offsetWidth - GAP), GAP)}px`;
    const top = isBelow ? bottom + GAP : input.top - GAP - offsetHeight;
    // The cell may be scrolled away while the user selects cells for the formula.
    const first = documentFocus.pane!.getBoundingClientRect().top;
    style.top = `${clamp(top, first, Math.max(innerHeight - offsetHeight - GAP, first))}px`;
  });
  return (
    <div
      ref={panel}
      className="zrv-formula-helper"
      data-testid="formula-helper"
      onPointerDown={(event) => event.preventDefault()}
    >
      {children}
    </div>
  );
});

const Suggestions = observer(() => {
  const { suggestions, selectedIndex } = formulaHelperStore;
  return (
    <div role="listbox" aria-label={t("suggestions")}>
      {suggestions.map((suggestion, index) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: The input has the focus, and the keys of the list.
        <div
          key={`${suggestion.type} ${suggestion.name}`}
          role="option"
          tabIndex={-1}
          aria-selected={index === selectedIndex}
          ref={index === selectedIndex ? (row) => row?.scrollIntoView({ block: "nearest" }) : undefined}
          onClick={() => formulaHelperStore.complete(suggestion)}
        >
          <b>{suggestion.name}</b>
          {index === selectedIndex && suggestion.description && <small>{suggestion.description}</small>}
        </div>
      ))}
    </div>
  );
});

const Signature = observer(() => {
  const { help, parameterIndex } = formulaHelperStore.call!;
  const { params, name, shortDescription } = help;
  const shown = visibleParameters(params, parameterIndex);
  const active = shown.find(({ isActive }) => isActive)?.help;
  const { argument } = formulaSeparatorsOf(getLocale());
  return (
    <details
      className="zrv-signature"
      data-wide={functionNamed(name, getLocale()) === AI_FUNCTION || undefined}
      open={formulaHelperStore.isDescribing}
      onToggle={({ currentTarget }) => formulaHelperStore.setDescribing(currentTarget.open)}
    >
      <summary>
        <Icon name="chevronRight" size="xs" />
        <code>
          {name}(
          {shown.map(({ name, isActive }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: They have no other identity, and no state.
            <span key={index} aria-current={isActive}>
              {index > 0 && `${argument} `}
              {name}
            </span>
          ))}
          )
        </code>
      </summary>
      <small>{active?.description ?? shortDescription}</small>
      {active && <small className="zrv-function-purpose">{shortDescription}</small>}
    </details>
  );
});
