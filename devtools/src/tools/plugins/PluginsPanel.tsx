/*
 * Draws a searchable list of plugins from the state that `devtools` holds. The panel itself keeps
 * only the query. A row asks `devtools` by plugin id for the error, the settings and the
 * dependants, and its switch goes back through `togglePlugin`, so no copy of the plugin state is
 * kept here.
 */
import { Alert, fuzzyFilter, Switch } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useState } from "react";
import { devtools } from "../../host/DevtoolsHost.ts";
import type { Plugin } from "../../host/Plugin.ts";
import { PluginBlock } from "../../windows/PluginBlock.tsx";
import { SearchField } from "../../windows/SearchField.tsx";
import "./PluginsPanel.css";

/** Lists all plugins with their switches and settings. */
export const PluginsPanel = observer(() => {
  const [query, setQuery] = useState("");
  // Title and id are joined into one string, so a query can match either of them.
  const find = fuzzyFilter(devtools.plugins(), { selector: ({ id, meta }) => `${meta.title} ${id}`, typoSearch: true });
  return (
    <>
      <SearchField label="Поиск плагина" placeholder="поиск плагина…" value={query} onChange={setQuery} />
      <ul className="zrv-devtools-plugins">
        {find(query).map((plugin) => (
          <PluginRow key={plugin.id} plugin={plugin} />
        ))}
      </ul>
    </>
  );
});

/**
 * The row is an observer of its own, so what it reads about its plugin is tracked by the row and
 * not by the whole list.
 */
const PluginRow = observer(({ plugin: { id, meta } }: { plugin: Plugin }) => {
  const error = devtools.errorOf(id);
  const settings = devtools.settingsOf(id);
  const users = devtools.pluginsUsing(id).map((user) => user.meta.title);
  return (
    <li>
      <Switch
        label={meta.title}
        isSelected={devtools.isEnabled(id)}
        isDisabled={devtools.isLocked(id)}
        onChange={() => devtools.togglePlugin(id)}
      />
      <p>{meta.description}</p>
      {users.length > 0 && <p>Нужен для: {users.join(", ")}</p>}
      {error && <Alert tone="danger" subtitle={error.message} />}
      {settings && (
        <div className="zrv-devtools-plugin-settings">
          <PluginBlock render={settings} />
        </div>
      )}
    </li>
  );
});
