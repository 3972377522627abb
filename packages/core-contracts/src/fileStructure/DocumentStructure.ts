import { runToEnd, type Task } from "@zorvy/utils";
import { documentRootTypes, documentTargetContentTypes } from "../partTypes/partTypes.ts";
import type { ContentFile } from "./ContentFile.ts";
import { FileStructure } from "./FileStructure.ts";

/** The conversions between the parts of a package and a document model. */
export interface DocumentTransforms<Model, ImportOptions, ExportOptions> {
  toDocumentModelDeferred(mainFile: ContentFile, options?: ImportOptions): Task<Model>;
  updateFromDocumentModelDeferred(mainFile: ContentFile, model: Model, options?: ExportOptions): Task<void>;
}

/** The package of a text document, with conversions from and to its model. */
export class DocumentStructure<Model, ImportOptions = unknown, ExportOptions = unknown> extends FileStructure {
  override readonly rootTypes = documentRootTypes;
  override readonly targetContentTypes = documentTargetContentTypes;

  constructor(private readonly transforms: DocumentTransforms<Model, ImportOptions, ExportOptions>) {
    super();
  }

  toDocumentModelDeferred(options?: ImportOptions): Task<Model> {
    return this.transforms.toDocumentModelDeferred(this.mainFile, options);
  }

  readonly toDocumentModel = (options?: ImportOptions): Model => runToEnd(this.toDocumentModelDeferred(options));

  /** Writes the model to its parts and leaves all others unchanged. Returns this structure. */
  *updateFromDocumentModelDeferred(model: Model, options?: ExportOptions): Task<this> {
    yield* this.transforms.updateFromDocumentModelDeferred(this.mainFile, model, options);
    return this;
  }

  readonly updateFromDocumentModel = (model: Model, options?: ExportOptions): this =>
    runToEnd(this.updateFromDocumentModelDeferred(model, options));
}
