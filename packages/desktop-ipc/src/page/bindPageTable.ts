import { service } from "@zorvy/signals";
import { bindTable, type EndpointTable } from "../endpoints/endpointTable.ts";
import { PageConnection } from "./PageConnection.ts";

export const pageConnection = service(PageConnection);

/**
 * Connects a page with the main process through a table, as `bindPageTable(editorWindowChannels())`. Requests that come
 * before the page has registered their handlers wait for them.
 */
export function bindPageTable<Table extends EndpointTable>(table: Table): Table {
  const deferredHandlers = Object.values(table)
    .filter(({ handledBy }) => handledBy !== "main")
    .map(({ endpoint }) => endpoint);
  return bindTable(table, pageConnection.peer.createAdapter({ deferredHandlers }));
}
