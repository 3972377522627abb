/*
 * Renders the members of the selected store as rows, with formatted JSON below the expanded ones.
 * Values are read afresh at each render, and the recorder's change counter triggers the next one.
 * Which rows are expanded is decided by the parent, through `expanded` and `onToggle`.
 */
import { Icon } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { Fragment } from "react";
import type { Store } from "./listStores.ts";
import { formatMember, readStoreState, type StateRow } from "./readStoreState.ts";
import type { StoreChangeRecorder } from "./StoreChangeRecorder.ts";

interface StateListProps {
  store: Store | undefined;
  recorder: StoreChangeRecorder;
  /** The expanded members of all stores. */
  expanded: readonly string[];
  onToggle(key: string): void;
}

/** Shows the current members of a store. */
export const StateList = observer(({ store, recorder, expanded, onToggle }: StateListProps) => {
  if (!store) return <p>выбери стор слева</p>;
  // The members are read without observing them, as that would keep computed values active which nothing else uses.
  recorder.changesOf(store.name);
  // The counter also rises while recording is paused, so these rows stay current then, apart from
  // the recorder's short delay.
  const rows = readStoreState(store.instance);
  // Rows are sorted with methods last, so the heading before this one separates the two groups.
  // Without methods it is `undefined` and no heading appears.
  const firstMethod = rows.find(({ isMethod }) => isMethod);
  return (
    <ul>
      {rows.map((row) => {
        // The store's name keeps equal keys of different stores apart, as all share one list.
        const id = `${store.name}\0${row.key}`;
        // An id stays in the list when its value becomes empty, so `canExpand` must be checked
        // too. The row opens again once the value has content.
        const isExpanded = row.canExpand && expanded.includes(id);
        return (
          <Fragment key={row.key}>
            {row === firstMethod && <li className="zrv-devtools-stores-heading">методы</li>}
            <li>
              {row.canExpand ? (
                <button
                  type="button"
                  className="zrv-devtools-stores-row"
                  aria-expanded={isExpanded}
                  onClick={() => onToggle(id)}
                >
                  <Icon name={isExpanded ? "chevronDown" : "chevronRight"} />
                  <RowText row={row} />
                </button>
              ) : (
                <div className="zrv-devtools-stores-row">
                  <RowText row={row} />
                </div>
              )}
              {isExpanded && <pre>{formatMember(store.instance, row.key)}</pre>}
            </li>
          </Fragment>
        );
      })}
    </ul>
  );
});

function RowText({ row: { key, derived, preview } }: { row: StateRow }) {
  return (
    <>
      <b title={derived ? "computed" : undefined}>{derived ? `${key} ƒ` : key}</b>
      <span className="tessel-line">{preview}</span>
    </>
  );
}
