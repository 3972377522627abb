/** One table text with what its bare names mean. */
export interface Table {
  readonly prefix: string;
  /** The prefix of attributes that name none: the table's own in a "qualified" table, none in a "plain" one. */
  readonly attributePrefix: string;
  readonly text: string;
}

/** The text of one entry or group, everything behind its name, not yet split. */
export interface Declaration {
  readonly table: Table;
  readonly body: string;
}

export const tables: Table[] = [];
/** How many of the tables have been split into declarations. */
let splitCount = 0;
const declarations = new Map<string, Declaration>();

/** The declaration of an entry or group, such as "w:CT_P" or "w:$range". */
export function declaration(name: string): Declaration {
  const found = findDeclaration(name);
  if (!found) throw new Error(`No table declares ${name}`);
  return found;
}

export function findDeclaration(name: string): Declaration | undefined {
  splitNewTables();
  return declarations.get(name);
}

/** The names of all types in the tables loaded so far. */
export function typeNames(): string[] {
  splitNewTables();
  return [...declarations.keys()].filter((name) => !name.includes("$"));
}

function splitNewTables() {
  for (; splitCount < tables.length; splitCount++) splitTable(tables[splitCount]!, declarations);
}

/** Finds the lines of a table and leaves what they say for later. */
export function splitTable(table: Table, into: Map<string, Declaration>): void {
  for (const [, name, body] of table.text.matchAll(/^([^\s#]\S*)(.*(?:\n(?:[ \t#].*|(?=\n)))*)/gm)) {
    const qualified = `${table.prefix}:${name}`;
    if (into.has(qualified)) throw new Error(`${qualified} is declared twice`);
    into.set(qualified, { table, body: body! });
  }
}
