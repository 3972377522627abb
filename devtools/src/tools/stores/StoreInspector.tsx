/*
 * Joins a searchable list of stores with two tabs, one for the selected store's state and one for
 * the event log. A single recorder serves both: its events fill the log, and its counters tell the
 * state tab when to read again. Selection, expansion and the recorder are kept here, because
 * switching tabs unmounts the tab's content.
 */
import { fuzzyFilter, NavigationList, Tabs } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useEffect, useState } from "react";
import { SearchField } from "../../windows/SearchField.tsx";
import { EventList } from "./EventList.tsx";
import { listStores } from "./listStores.ts";
import { StateList } from "./StateList.tsx";
import { StoreChangeRecorder } from "./StoreChangeRecorder.ts";
import "./StoreInspector.css";

type Tab = "state" | "events";

const TABS: readonly { itemKey: Tab; label: string }[] = [
  { itemKey: "state", label: "Состояние" },
  { itemKey: "events", label: "События" },
];

/** Shows the stores, the members of the selected one, and changes of all stores since the component was mounted. */
export const StoreInspector = observer(() => {
  const [expanded, setExpanded] = useState<readonly string[]>([]);
  // The initialiser function runs once per mount, so rerendering keeps the recorder and its
  // events.
  const [recorder] = useState(() => new StoreChangeRecorder());
  const [query, setQuery] = useState("");
  // Holds a name and not the instance. If the store ends, the lookup below finds nothing and
  // `StateList` asks for a selection; a new store of that name is shown again.
  const [selected, setSelected] = useState<string>();
  const [tab, setTab] = useState<Tab>("state");
  // `start` returns the function that ends recording, which serves as the effect's cleanup.
  useEffect(() => recorder.start(), [recorder]);

  // `listStores` is observable, so the list follows stores that are created or destroyed.
  const stores = listStores();
  const found = fuzzyFilter(stores, { selector: ({ name }) => name, typoSearch: true })(query);
  return (
    <div className="zrv-devtools-stores zrv-devtools-fill">
      <search>
        <SearchField label="Поиск стора" placeholder="поиск стора…" value={query} onChange={setQuery} />
        {found.length ? (
          <NavigationList
            label="Сторы"
            items={found.map(({ name }, index) => ({
              itemKey: name,
              label: <span title={name}>{`${index + 1}. ${name}`}</span>,
              isSelected: name === selected,
              onAction: () => {
                setSelected(name);
                // Choosing a store while the log is open would otherwise change nothing visible
                // but the highlighted name.
                setTab("state");
              },
            }))}
          />
        ) : (
          <p>{query.trim() ? "ничего не найдено" : "нет инстанцированных сторов"}</p>
        )}
      </search>
      <Tabs label="Стор" items={TABS} selectedKey={tab} onChange={(key) => setTab(key)}>
        {tab === "events" ? (
          <EventList recorder={recorder} />
        ) : (
          <StateList
            store={stores.find(({ name }) => name === selected)}
            recorder={recorder}
            expanded={expanded}
            onToggle={(id) =>
              setExpanded(expanded.includes(id) ? expanded.filter((other) => other !== id) : [...expanded, id])
            }
          />
        )}
      </Tabs>
    </div>
  );
});
