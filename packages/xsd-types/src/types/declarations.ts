/** The text of a table, and the default prefixes of its names. */
export interface Table {
  readonly prefix: string;
  /** The prefix of attributes without one: that of the table if it is "qualified", none if it is "plain". */
  readonly attributePrefix: string;
  readonly text: string;
}

/** The text of an entry or group after its name, not parsed yet. */
export interface Declaration {
  readonly table: Table;
  readonly body: string;
}

export const tables: Table[] = [];
/** The number of tables that were split into declarations. */
let splitCount = 0;
const declarations = new Map<string, Declaration>();

/** Returns the declaration of an entry or group, such as "w:CT_P" or "w:$range". Throws if there is none. */
export function declaration(name: string): Declaration {
  const found = findDeclaration(name);
  if (!found) throw new Error(`No table declares ${name}`);
  return found;
}

export function findDeclaration(name: string): Declaration | undefined {
  splitNewTables();
  return declarations.get(name);
}

/** Returns the names of all types in the tables loaded so far. */
export function typeNames(): string[] {
  splitNewTables();
  return [...declarations.keys()].filter((name) => !name.includes("$"));
}

function splitNewTables() {
  for (; splitCount < tables.length; splitCount++) splitTable(tables[splitCount]!, declarations);
}

/** Splits a table into its declarations, without parsing them. */
export function splitTable(table: Table, into: Map<string, Declaration>): void {
  for (const [, name, body] of table.text.matchAll(/^([^\s#]\S*)(.*(?:\n(?:[ \t#].*|(?=\n)))*)/gm)) {
    const qualified = `${table.prefix}:${name}`;
    if (into.has(qualified)) throw new Error(`${qualified} is declared twice`);
    into.set(qualified, { table, body: body! });
  }
}
