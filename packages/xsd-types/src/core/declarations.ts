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

/** Tables whose lines nobody has looked for yet, by prefix. */
const waiting = new Map<string, Table[]>();
const declarations = new Map<string, Declaration>();

export function addTable(table: Table): void {
  const tables = waiting.get(table.prefix);
  if (tables) tables.push(table);
  else waiting.set(table.prefix, [table]);
}

/** The declaration of an entry or group, such as "w:CT_P" or "w:$range". */
export function declaration(name: string): Declaration {
  readDeclarations(name.slice(0, name.indexOf(":")));
  const found = declarations.get(name);
  if (!found) throw new Error(`No table declares ${name}`);
  return found;
}

/** The names of all types in the tables loaded so far. */
export function typeNames(): string[] {
  for (const prefix of waiting.keys()) readDeclarations(prefix);
  return [...declarations.keys()].filter((name) => !name.includes("$"));
}

function readDeclarations(prefix: string) {
  const tables = waiting.get(prefix);
  if (!tables) return;
  waiting.delete(prefix);
  for (const table of tables) {
    for (const [, name, body] of table.text.matchAll(/^([^\s#]\S*)(.*(?:\n(?:[ \t#].*|(?=\n)))*)/gm)) {
      const qualified = `${prefix}:${name}`;
      if (declarations.has(qualified)) throw new Error(`${qualified} is declared twice`);
      declarations.set(qualified, { table, body: body! });
    }
  }
}
