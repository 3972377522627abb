import type { OOJSON } from "@zorvy/ooxml-transformer";
import { dataDeserialize, dataSerialize, entryOf } from "@zorvy/xsd-types";
import { fromModel } from "./fromModel.ts";
import type { NodeTypeName, PartNode } from "./PartNode.ts";
import { toModel } from "./toModel.ts";

/** The node of a small element tree that leads to no other part. */
export function fromRaw<Name extends NodeTypeName>(type: Name, raw: OOJSON): PartNode<Name> {
  return toModel(type, dataSerialize(raw, entryOf(type)));
}

/** The reverse of `fromRaw`. */
export function toRaw<Name extends NodeTypeName>(type: Name, node: PartNode<Name>, tag: string): OOJSON {
  return dataDeserialize(fromModel(type, node, tag), entryOf(type));
}
