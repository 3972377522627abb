import type { ChannelAdapter } from "../peer/ChannelAdapter.ts";
import type { Endpoint, EndpointHandler } from "./Endpoint.ts";

/** The endpoints that a window and the main process share, under the names by which callers reach them. */
export type EndpointTable = Readonly<Record<string, Endpoint<any, any>>>;

export type EndpointHandlers<Table extends EndpointTable> = {
  [Key in keyof Table]?: Table[Key] extends Endpoint<infer Request, infer Response>
    ? EndpointHandler<Request, Response>
    : never;
};

/** Connects all endpoints of a table with one adapter, and returns the table. */
export function bindTable<Table extends EndpointTable>(table: Table, adapter: ChannelAdapter): Table {
  for (const endpoint of Object.values(table)) endpoint.setAdapter(adapter);
  return table;
}

/** Ends a bound table: its handlers go, and what it still waits for is rejected. */
export function releaseChannelTable(table: EndpointTable): void {
  for (const endpoint of Object.values(table)) endpoint.destroy();
}

/** Registers all handlers or, when one can't be registered, none. Returns the function that removes them. */
export function registerHandlers<Table extends EndpointTable>(
  table: Table,
  handlers: EndpointHandlers<Table>,
): () => void {
  const removers: (() => void)[] = [];
  const removeAll = () => {
    for (const remove of removers.splice(0).reverse()) remove();
  };
  try {
    for (const [key, handler] of Object.entries(handlers)) {
      if (handler && Object.hasOwn(table, key)) removers.push(table[key]!.handle(handler));
    }
  } catch (error) {
    removeAll();
    throw error;
  }
  return removeAll;
}
