import type { OOJSON } from "@zorvy/ooxml-transformer";
import { dataDeserialize, dataSerialize, entryOf } from "@zorvy/xsd-types";
import type { NodeTypeName, PartNode } from "../model/PartNode.ts";
import { fromModel } from "./fromModel.ts";
import { type LinkReader, toModel } from "./toModel.ts";

/** Converts an element tree to a node. */
export function fromRaw<Name extends NodeTypeName>(type: Name, raw: OOJSON, follow?: LinkReader): PartNode<Name> {
  return toModel(type, dataSerialize(raw, entryOf(type)), follow);
}

/** The reverse of `fromRaw`, for a small node without references to other parts. */
export function toRaw<Name extends NodeTypeName>(type: Name, node: PartNode<Name>, tag: string): OOJSON {
  return dataDeserialize(fromModel(type, node, tag), entryOf(type));
}
