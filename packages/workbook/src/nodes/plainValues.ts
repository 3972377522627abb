import { isLocalName } from "@zorvy/ooxml-transformer";
import { isPlainObject } from "@zorvy/utils";
import { isTypeName, isValue, type ValueType } from "@zorvy/xsd-types";

/** Whether a value is valid for a field that doesn't contain nodes. */
export type PlainValueValidator = (value: unknown) => boolean;

const TEXT = valueType({ kinds: ["string"], list: false });
const TEXTS = valueType({ kinds: ["string"], list: true });

/** The fields that any node can have, besides those of its type. */
export const commonFieldValidators: Readonly<Record<string, PlainValueValidator>> = {
  _id: TEXT,
  t_: TEXT,
  v_: TEXT,
  part_: TEXT,
  order_: TEXTS,
  spelledOut_: TEXTS,
  source_: (value) => isElement(value, "t_"),
  unsupported_: (value) =>
    isPlainObject(value) && isElement({ children: value.children_, ...Object(value.attributes_), __tag: "x" }, "__tag"),
};

const STUB: PlainValueValidator = (value) =>
  isPlainObject(value) && (value.t_ === "asset" || (value.t_ === "embedded" && isBase64(value.contents)));
const PICTURE = record({ asset: record({ id: TEXT, content: STUB, contentType: TEXT, contentExtension: TEXT }) });
const CELLS = record({ path: (value) => Array.isArray(value) && value.length === 5 && value.every(Number.isInteger) });

/** Validators by TypeScript type, as written in `nodeTable` and `modelPlan`. */
export const fieldValidatorsByType: Readonly<Record<string, PlainValueValidator>> = {
  string: TEXT,
  boolean: valueType({ kinds: ["boolean"], list: false }),
  "readonly (readonly string[])[]": listOf(TEXTS),
  "AssetStub | EmbeddedStub": STUB,
  "{ richData: Record<string, CellPicture> }": record({ richData: recordOf(PICTURE) }),
  "Record<string, SecuredSection>": recordOf(record({ id: TEXT, c_: listOf(CELLS) })),
};

export function valueType(type: ValueType): PlainValueValidator {
  return (value) => isValue(value, type);
}

function listOf(type: PlainValueValidator): PlainValueValidator {
  return (value) => Array.isArray(value) && value.every(type);
}

function recordOf(type: PlainValueValidator): PlainValueValidator {
  return (value) => isPlainObject(value) && Object.values(value).every((held) => held === undefined || type(held));
}

function record(fields: Readonly<Record<string, PlainValueValidator>>): PlainValueValidator {
  return (value) => isPlainObject(value) && Object.entries(fields).every(([name, type]) => type(value[name]));
}

function isBase64(value: unknown): boolean {
  return typeof value === "string" && value.length % 4 === 0 && /^[a-z\d+/]*={0,2}$/i.test(value);
}

/** Whether a value can be written as an element with all its content. `tag` is the field with its name. */
function isElement(value: unknown, tag: "t_" | "__tag"): boolean {
  if (!isPlainObject(value) || !isName(value[tag])) return false;
  return Object.entries(value).every(([name, held]) => {
    if (held === undefined) return true;
    if (name === "children" || name === "c_") return Array.isArray(held) && held.every((item) => isElement(item, tag));
    if (name === "__source") return isElement(held, "t_");
    if (name === "__type") return isTypeName(held);
    if (isPlainObject(held)) return isElement({ ...held, __tag: held.__tag ?? name }, "__tag");
    const isOwn = /^(__.+|._|content)$/.test(name);
    return (isOwn || isName(name)) && [held].flat().every((item) => typeof item !== "object");
  });
}

/** A member that would conflict with another one begins with a colon. */
function isName(name: unknown): boolean {
  return typeof name === "string" && name.replace(/^:/, "").split(":").every(isLocalName);
}
