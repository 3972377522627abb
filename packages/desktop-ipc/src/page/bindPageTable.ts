import { service } from "@zorvy/signals";
import { bindTable, type EndpointTable } from "../endpoints/endpointTable.ts";
import { PageConnection } from "./PageConnection.ts";

export const pageConnection = service(PageConnection);

/**
 * Binds a table in a renderer, for example `bindPageTable(editorWindowChannels())`. Requests that arrive before their
 * handler is registered wait for it.
 */
export function bindPageTable<Table extends EndpointTable>(table: Table): Table {
  const deferredHandlers = Object.values(table)
    .filter(({ handledBy }) => handledBy !== "main")
    .map(({ endpoint }) => endpoint);
  return bindTable(table, pageConnection.peer.createAdapter({ deferredHandlers }));
}
