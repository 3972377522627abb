import { type Declaration, declaration, findDeclaration, type Table, tables } from "./declarations.ts";
import {
  AnyKey,
  type AttributeField,
  type ContentField,
  CT_Unknown_Type,
  type ElementField,
  Meta_Any_Type,
  type TypeConfig,
  type ValueKind,
  type ValueType,
} from "./TypeConfig.ts";

const entries = new Map<string, TypeConfig>([Meta_Any_Type, CT_Unknown_Type].map((entry) => [entry.__type, entry]));

/**
 * Adds the types of one namespace. They are written as lines of text, which are compiled on first use:
 *
 *     table("w", "qualified", `
 *     CT_P          0 pPr>CT_PPr ; 1* $paragraph ; @ rsidR rsidP
 *     CT_TabStop    @ val! leader pos!>twipPx
 *     CT_Text       @ xml:space ; = rawString
 *     CT_PPr        +CT_PPrBase ; 33 rPr>CT_ParaRPr ; 34 sectPr>CT_SectPr
 *     CT_PosH       0 align>=string posOffset>=coordPx ; @ relativeFrom!
 *     CT_Empty
 *     $range        bookmarkStart>CT_Bookmark bookmarkEnd>CT_MarkupRange
 *     $root         document>CT_Document
 *     `)
 *
 * - A line without indentation declares an entry: `NAME sections`, with ` ; ` between the sections. An indented line
 *   continues the previous one. `#` begins a comment line.
 * - `N` begins single elements at position N, `N*` repeatable ones, and `N..` single ones with consecutive positions
 *   from N. `name>Target` is an element and its type: an entry of the same table, an entry of another table with its
 *   prefix (`a:CT_X`), `=kind` for an element that only contains text, or `?` for any content. `?` alone accepts any
 *   element. `+X` inserts all fields of entry X.
 * - `@` begins attributes: `name` or `name>kind`. The default kind is "string". Names without a prefix have that of the
 *   table if it is "qualified", and none if it is "plain".
 * - `= kind` is the element's own text.
 * - `!` after a name marks a required field, and `*` a repeatable element among single ones. `top,left!>X` is short for
 *   `top>X left!>X`, also for attributes.
 * - `a|b` is a value of either kind, `a[]` a list.
 * - `$x` inserts the fields of the group that a line `$x` declares, and `w:$x` those of a group in another table.
 *   Whether a group contains elements or attributes depends on where it is used.
 * - `$root` lists the elements that can be the root of a part or a separate tree.
 * - If an element occurs twice in one entry, the later position applies: the markers of a table are among its rows.
 * - A field's member has the local name. If two names are equal, the field from another namespace gets its qualified
 *   name, as does the element if an attribute has the same name. An attribute called `content` gets the member
 *   ":content", because `content` is the element's text.
 */
export function table(prefix: string, attributes: "qualified" | "plain", text: string): void {
  tables.push({ prefix, attributePrefix: attributes === "qualified" ? prefix : "", text });
}

/**
 * Returns the fields of a type: "w:CT_P", or "=string" for an element that only contains text of that kind. Throws for
 * an unknown name.
 */
export function get(type: string): TypeConfig {
  let entry = entries.get(type);
  if (!entry) {
    entry = type.startsWith("=") ? textEntry(type.slice(1)) : compile(type, declaration(type));
    entries.set(type, entry);
  }
  return entry;
}

/** Whether an element can have this type name. Names without a prefix belong to elements that no table describes. */
export function isTypeName(name: unknown): boolean {
  return typeof name === "string" && (!name.includes(":") || !!findDeclaration(name));
}

/**
 * Returns the type of a part by the name of its root element, such as "w:document", or `undefined` if no table declares
 * this root.
 */
export function rootType(tag: string): TypeConfig | undefined {
  const declared = findDeclaration(`${tag.slice(0, tag.indexOf(":"))}:$root`);
  if (!declared) return undefined;
  const fields = new Fields();
  fields.addElements(groupWords(declared), declared.table, 0, false);
  const root = fields.elements.get(tag);
  return root && get(root.target);
}

function textEntry(kinds: string): TypeConfig {
  return { ...CT_Unknown_Type, __type: "CT_Anonymus_With_Content", content: { ...valueType(kinds), required: false } };
}

function compile(type: string, declared: Declaration): TypeConfig {
  const fields = new Fields();
  fields.addSections(declared);
  const { prefix, attributePrefix } = declared.table;
  const elements = [...fields.elements.values()];
  const attributes = keyed(fields.attributes.values(), attributePrefix);
  return {
    __type: type,
    __prefix: prefix,
    attributes,
    properties: keyed(
      elements.filter((field) => !field.repeatable),
      prefix,
      attributes,
    ),
    children: keyed(
      elements.filter((field) => field.repeatable),
      prefix,
    ),
    content: fields.content,
  };
}

/** Collects the fields of one entry by their qualified names. */
class Fields {
  readonly attributes = new Map<string, Omit<AttributeField, "key">>();
  readonly elements = new Map<string, Omit<ElementField, "key">>();
  content?: ContentField;

  addSections({ table, body }: Declaration) {
    for (const section of body.replace(/^#.*$/gm, "").split(";")) {
      const words = section.split(/\s+/).filter(Boolean);
      const [mark, ...names] = words;
      if (!mark) continue;
      if (mark === "@") this.addAttributes(names, table);
      else if (mark === "=") this.content = contentField(names[0]!);
      else if (/^\d+(\*|\.\.)?$/.test(mark)) {
        this.addElements(names, table, Number.parseInt(mark, 10), mark.endsWith("*"), mark.endsWith(".."));
      } else if (mark.startsWith("+")) {
        for (const base of words) this.addSections(declaration(qualified(base.slice(1), table.prefix)));
      } else throw new Error(`A section of the ${table.prefix} table begins with "${mark}"`);
    }
  }

  /** Returns the position after the last one. */
  addElements(words: string[], table: Table, order: number, repeatable: boolean, rising = false): number {
    let position = order;
    for (const word of words.flatMap(singleNames)) {
      if (word.includes("$")) {
        const group = declaration(qualified(word, table.prefix));
        position = this.addElements(groupWords(group), group.table, position, repeatable, rising);
        continue;
      }
      const { prefix, name, repeats, required, target } = split(word, table.prefix);
      const any = name === AnyKey;
      if (!any && !target) throw new Error(`The ${table.prefix} table gives the element "${name}" no type`);
      const key = any ? AnyKey : `${prefix}:${name}`;
      this.elements.set(key, {
        name,
        prefix: any ? AnyKey : prefix,
        required,
        order: position,
        repeatable: repeatable || repeats,
        target: any ? Meta_Any_Type.__type : typeName(target, table.prefix),
      });
      if (rising) position++;
    }
    return position;
  }

  addAttributes(words: string[], table: Table) {
    for (const word of words.flatMap(singleNames)) {
      if (word.includes("$")) {
        const group = declaration(qualified(word, table.prefix));
        this.addAttributes(groupWords(group), group.table);
        continue;
      }
      const { prefix, name, required, target } = split(word, table.attributePrefix);
      const key = prefix ? `${prefix}:${name}` : name;
      this.attributes.set(key, { name, prefix, required, ...valueType(target || "string") });
    }
  }
}

function groupWords(group: Declaration): string[] {
  return group.body.replace(/^#.*$/gm, "").split(/\s+/).filter(Boolean);
}

/** Splits `top,left!>X` into `top>X` and `left!>X`. */
function singleNames(word: string): string[] {
  const [names, target] = word.split(">");
  return names!.split(",").map((name) => (target ? `${name}>${target}` : name));
}

function split(word: string, ownPrefix: string) {
  const [, prefix = ownPrefix, name, star, mark, target = ""] = /^(?:([^:>]+):)?([^!*>]+)(\*?)(!?)(?:>(.+))?$/.exec(
    word,
  )!;
  return { prefix, name: name!, repeats: star === "*", required: mark === "!", target };
}

function typeName(target: string, prefix: string): string {
  if (target === AnyKey) return Meta_Any_Type.__type;
  return target.startsWith("=") ? target : qualified(target, prefix);
}

function qualified(name: string, prefix: string): string {
  return name.includes(":") ? name : `${prefix}:${name}`;
}

function contentField(text: string): ContentField {
  return { ...valueType(text.replace("!", "")), required: text.endsWith("!") };
}

function valueType(text: string): ValueType {
  const list = text.endsWith("[]");
  return { kinds: (list ? text.slice(0, -2) : text).split("|") as ValueKind[], list };
}

/** Members that all typed elements can have. */
const OWN_MEMBERS = new Set(["children", "content"]);

/** Assigns each field the name of its member. `taken` contains names that are already used. */
function keyed<Field extends { name: string; prefix: string }>(
  fields: Iterable<Field>,
  ownPrefix: string,
  taken?: ReadonlyMap<string, unknown>,
): ReadonlyMap<string, Field & { key: string }> {
  const all = [...fields];
  const result = new Map<string, Field & { key: string }>();
  for (const field of all) {
    const { name, prefix } = field;
    const clashes =
      taken?.has(name) || (prefix !== ownPrefix && all.some((other) => other.name === name && other.prefix !== prefix));
    const key = (clashes && prefix) || OWN_MEMBERS.has(name) ? `${prefix}:${name}` : name;
    result.set(key, { key, ...field });
  }
  return result;
}
