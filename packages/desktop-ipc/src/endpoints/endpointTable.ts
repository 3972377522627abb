import type { ChannelAdapter } from "../peer/ChannelAdapter.ts";
import type { Endpoint, EndpointHandler } from "./Endpoint.ts";

/** The endpoints between a window and the main process, by the names that callers use. */
export type EndpointTable = Readonly<Record<string, Endpoint<any, any>>>;

export type EndpointHandlers<Table extends EndpointTable> = {
  [Key in keyof Table]?: Table[Key] extends Endpoint<infer Request, infer Response>
    ? EndpointHandler<Request, Response>
    : never;
};

/** Binds all endpoints of a table to an adapter. Returns the table. */
export function bindTable<Table extends EndpointTable>(table: Table, adapter: ChannelAdapter): Table {
  for (const endpoint of Object.values(table)) endpoint.setAdapter(adapter);
  return table;
}

/** Destroys a bound table: removes its handlers and rejects its pending requests. */
export function releaseChannelTable(table: EndpointTable): void {
  for (const endpoint of Object.values(table)) endpoint.destroy();
}

/** Registers all handlers, or none if one of them fails to register. Returns the function that removes them. */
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
