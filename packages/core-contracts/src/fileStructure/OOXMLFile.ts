import type { OOJSON } from "@zorvy/ooxml-transformer";
import { logger } from "@zorvy/signals";
import { runToEnd, type Task, VError } from "@zorvy/utils";
import {
  assertElementIdentity,
  assertElementTag,
  assertElementTypeFromConfig,
  dataDeserializeDeferred,
  dataSerializeDeferred,
  matchElementIdentity,
  matchElementTag,
  matchElementTypeFromConfig,
  type TypeConfig,
  type Typed,
  type TypedElement,
} from "@zorvy/xsd-types";
import { isPackageStub, type PackageValue } from "../snapshot/PackageSnapshot.ts";
import type { ContentFile } from "./ContentFile.ts";
import type { FileStructure } from "./FileStructure.ts";
import { PackageFile } from "./PackageFile.ts";
import type { RelationshipsFile } from "./RelationshipsFile.ts";

const options = { warn: (message: string) => logger.warn(message, "xsd-types") };

/**
 * An XML part. Its typed content is created on first access. An unread part keeps its original tree and is written back
 * unchanged.
 */
export abstract class OOXMLFile extends PackageFile {
  private typed: TypedElement | undefined;
  private source: OOJSON | undefined;

  constructor(
    structure: FileStructure,
    path: string,
    contentType: string,
    /** The type of the root element. */
    readonly config: TypeConfig,
  ) {
    super(structure, path, contentType);
  }

  /** `undefined` for a new part, and for an external one that isn't loaded. */
  get content(): TypedElement | undefined {
    return this.typed ?? runToEnd(this.readContentDeferred());
  }

  set content(content: TypedElement | undefined) {
    this.typed = content;
    this.source = undefined;
  }

  /** Converts the content with pauses. Only one conversion may run at a time. */
  *readContentDeferred(): Task<TypedElement | undefined> {
    const { source } = this;
    if (source === undefined) return this.typed;
    const content: TypedElement = yield* dataSerializeDeferred(source, this.config, options);
    if (this.source !== source) throw new VError("OOXML source changed during deferred conversion");
    this.content = content;
    return content;
  }

  /** Replaces the content by its converted form. Doesn't keep the typed elements. */
  *writeContentDeferred(content: TypedElement): Task<void> {
    this.setSource(yield* dataDeserializeDeferred(content, this.config, options));
  }

  override get hasDefinedContent(): boolean {
    return this.typed !== undefined || this.source !== undefined;
  }

  override setSource(value: PackageValue): void {
    this.typed = undefined;
    this.source = value as OOJSON;
  }

  discardContent(): void {
    this.content = undefined;
  }

  /** Releases content that can be loaded again. */
  releaseExternalContent(): void {
    if (!this.isExternal()) throw new VError("Cannot release content of a non-external OOXML file");
    this.discardContent();
  }

  override deserialize(): OOJSON | undefined {
    return runToEnd(this.deserializeDeferred());
  }

  /** Returns the value for a snapshot, converted with pauses. */
  *deserializeDeferred(): Task<OOJSON | undefined> {
    if (this.typed === undefined) return this.source;
    const root = yield* dataDeserializeDeferred(this.typed, this.config, options);
    // The empty prefix distinguishes a foreign root element called "asset" from a stub.
    return isPackageStub(root) ? { ...(root as OOJSON), t_: `:${root.t_}` } : root;
  }

  override isOOXMLFile(): this is OOXMLFile {
    return true;
  }

  isContentFile(): this is ContentFile {
    return false;
  }

  isRelationshipsFile(): this is RelationshipsFile {
    return false;
  }

  /** Whether the root element has this type. Doesn't convert the part. */
  matchTypeFromConfig<Name extends string>(entry: TypeConfig<Name>): this is this & { content: Typed<Name> } {
    return matchElementTypeFromConfig(this.identity, entry);
  }

  matchTag(tag: string): boolean {
    return matchElementTag(this.identity, tag);
  }

  matchIdentity<Name extends string>(entry: TypeConfig<Name>, tag: string): this is this & { content: Typed<Name> } {
    return matchElementIdentity(this.identity, entry, tag);
  }

  assertTag(tag: string): void {
    assertElementTag(this.identity, tag);
  }

  assertIdentity<Name extends string>(
    entry: TypeConfig<Name>,
    tag: string,
  ): asserts this is this & { content: Typed<Name> } {
    const { identity } = this;
    assertElementIdentity(identity, entry, tag);
  }

  assertTypeFromConfig<Name extends string>(entry: TypeConfig<Name>): asserts this is this & { content: Typed<Name> } {
    const { identity } = this;
    assertElementTypeFromConfig(identity, entry);
  }

  /** The type and tag of the root element. */
  private get identity(): { __type?: string; __tag?: string } {
    const { typed, source } = this;
    if (!typed && !source) return {};
    const __tag = typed ? typed.__tag : source!.t_.slice(source!.t_.indexOf(":") + 1);
    return { __type: typed?.__type ?? this.config.__type, __tag };
  }
}
