import {
  collectRelationshipIds,
  FileStructure,
  isPackageStub,
  type PackageSnapshot,
  RelationshipsFile,
} from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";

/** What makes other programs repair a workbook though its schemas allow it, each kind of fault once. */
export function findPackageFaults(snapshot: PackageSnapshot): Set<string> {
  const structure = new FileStructure();
  structure.init(snapshot);
  const faults = new Set<string>();
  for (const file of structure.iterate()) {
    if (file instanceof RelationshipsFile) {
      for (const link of file.children) {
        if (file.pathOf(link) && !file.targets.has(link.Id!)) faults.add(`a relationship ${link.Type} leads nowhere`);
      }
      if (new Set(file.children.map(({ Id }) => Id)).size < file.children.length) faults.add("an id occurs twice");
    } else if (file.isReferencable() && !isPackageStub(snapshot[file.path]!)) {
      const root = snapshot[file.path] as OOJSON;
      const named = new Set<string>();
      collectRelationshipIds(root, named);
      for (const { Id } of file.relationships?.children ?? []) named.delete(Id!);
      named.delete("");
      if (named.size) faults.add(`${root.t_} names a relationship that it hasn't got`);
    }
  }
  return faults;
}
