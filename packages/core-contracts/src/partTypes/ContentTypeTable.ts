import type { OOJSON } from "@zorvy/ooxml-transformer";
import { PathMap } from "../paths/PathMap.ts";
import { extensionOf, toPartName } from "../paths/paths.ts";
import { contentTypeByExtension, contentTypes, documentContentTypes } from "./contentTypes.ts";

interface Rule {
  name: string;
  contentType: string;
}

const builtinDefaults: Rule[] = [
  { name: "xml", contentType: contentTypes.xml },
  { name: "rels", contentType: contentTypes.relationships },
];

/** The part "[Content_Types].xml": the content type of each part of a package. */
export class ContentTypeTable {
  private readonly defaults = new PathMap<Rule>();
  private readonly overrides = new PathMap<Rule>();

  static fromElement(root: OOJSON): ContentTypeTable {
    const table = new ContentTypeTable();
    for (const { t_: tag, Extension, PartName, ContentType } of root.c_ ?? []) {
      const contentType = normalizeContentType(String(ContentType));
      if (tag === "ct:Default") table.defaults.set(String(Extension), { name: String(Extension), contentType });
      else if (tag === "ct:Override") table.overrides.set(String(PartName), { name: String(PartName), contentType });
    }
    return table;
  }

  /**
   * Returns a table with the same types by extension but without those of single parts, which are added while a package
   * is written.
   */
  withDefaultsOnly(): ContentTypeTable {
    const table = new ContentTypeTable();
    for (const rule of this.defaults.values()) table.defaults.set(rule.name, rule);
    for (const rule of builtinDefaults) if (!table.defaults.get(rule.name)) table.defaults.set(rule.name, rule);
    return table;
  }

  get(path: string): string | undefined {
    const extension = extensionOf(path);
    const rule = this.overrides.get(toPartName(path)) ?? (extension && this.defaults.get(extension));
    return rule ? rule.contentType : extension && contentTypeByExtension(extension);
  }

  /** Makes sure that the table returns a content type for a path. */
  ensure(path: string, contentType: string): void {
    const extension = extensionOf(path);
    const isOverridden = this.overrides.get(toPartName(path)) !== undefined;
    if (!isOverridden && extension && this.defaults.get(extension)?.contentType === contentType) return;
    this.overrides.set(toPartName(path), { name: toPartName(path), contentType });
  }

  toElement(): OOJSON {
    return {
      t_: "ct:Types",
      c_: [
        ...Array.from(this.defaults.values(), ({ name, contentType }) => ({
          t_: "ct:Default",
          Extension: name,
          ContentType: contentType,
        })),
        ...Array.from(this.overrides.values(), ({ name, contentType }) => ({
          t_: "ct:Override",
          PartName: name,
          ContentType: contentType,
        })),
      ],
    };
  }
}

const commonNames: Record<string, string | undefined> = {
  "image/jpe": "image/jpeg",
  "image/jpg": "image/jpeg",
  "application/vnd.openxmlformats-officedocument.wordprocessingml.document+xml": documentContentTypes.document,
};

/** Returns the standard name of a content type for which some programs use another name. */
function normalizeContentType(contentType: string): string {
  return (Object.hasOwn(commonNames, contentType) && commonNames[contentType]) || contentType;
}
