/*
 * Renders the controls and results of a search whose state lives in a `SearchTabStore`. Input goes
 * to the store's methods, which start a new search, and the observer renders again when the
 * store's values change.
 */
import { Checkbox, RadioGroup, TextField } from "@zorvy/design-system";
import { appStore } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { useEffect, useState } from "react";
import { ActionRow } from "../../tasks/ActionRow.tsx";
import { SearchTabStore } from "./SearchTabStore.ts";

/** Compares search algorithms on the open document. */
export const SearchTab = observer(() => {
  // The initializer function creates the store once per mounted tab, not at each render.
  const [store] = useState(() => new SearchTabStore());
  // Subscriptions begin after mounting. Leaving the tab destroys the store, which also stops a
  // search that is still running.
  useEffect(() => {
    store.runInit();
    return () => store.destroy();
  }, [store]);
  // An undefined time means that a search is running, so "..." is shown, while `found` still has
  // the previous count.
  return (
    <>
      <TextField
        label="Find in document"
        placeholder="Pattern"
        autoFocus
        isDisabled={!appStore.isDocumentLoaded}
        value={store.pattern}
        onChange={(text) => store.search(text)}
      />
      <RadioGroup
        label="Engine"
        testId="searchTabEngine"
        view="segments"
        items={[
          { itemKey: "quick", label: "Quick Search" },
          { itemKey: "boyer", label: "Boyer-Moore" },
          { itemKey: "twoway", label: "Two-Way" },
        ]}
        selectedKey={store.engine}
        onChange={(engine) => store.selectEngine(engine)}
      />
      <Checkbox label="Async" isSelected={store.isAsync} onChange={() => store.toggleAsync()} />
      <ActionRow>
        <span role="status">
          Found: <b>{store.found}</b>
        </span>
        <span>
          Process time: <b>{store.processTimeMs === undefined ? "..." : `${store.processTimeMs} ms`}</b>
        </span>
      </ActionRow>
    </>
  );
});
