import { contentTypes } from "../partTypes/contentTypes.ts";
import { relationshipTypes } from "../partTypes/relationshipTypes.ts";

/** Returns the table of content types, from the types of parts by their paths. */
export function contentTypeTable(types: Record<string, string>): string {
  const overrides = Object.entries(types).map(
    ([path, type]) => `<ct:Override PartName="/${path}" ContentType="${type}"/>`,
  );
  return `
    <ct:Types>
      <ct:Default Extension="rels" ContentType="${contentTypes.relationships}"/>
      <ct:Default Extension="xml" ContentType="${contentTypes.xml}"/>
      ${overrides.join("")}
    </ct:Types>`;
}

/** Returns the relationships of a part, from their types and targets by id. */
export function relationshipsPart(targets: Record<string, [type: string, target: string]>): string {
  const children = Object.entries(targets).map(([id, [type, target]]) => {
    const mode = type === relationshipTypes.hyperlink ? ' TargetMode="External"' : "";
    return `<rel:Relationship Id="${id}" Type="${type}" Target="${target}"${mode}/>`;
  });
  return `<rel:Relationships>${children.join("")}</rel:Relationships>`;
}

/** Returns the relationships of a package, given the path of its main part. */
export function packageRelationships(mainPart: string): string {
  return relationshipsPart({
    rId3: [relationshipTypes.extendedProperties, "docProps/app.xml"],
    rId2: [relationshipTypes.coreProperties, "docProps/core.xml"],
    rId1: [relationshipTypes.officeDocument, mainPart],
  });
}
