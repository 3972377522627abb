import type { DocumentKind } from "@zorvy/constants";
import { observable } from "@zorvy/signals";
import { desktopConfig } from "../../components/config/desktopConfig.ts";
import type { FileContext } from "../../components/config/FileContext.ts";
import { EMPTY_PATH, FileSystem } from "../../components/fileSystem/FileSystem.ts";
import type { FileContents } from "./conversionProtocol.ts";

/** What the main process knows of an open document. */
export class State {
  readonly context: FileContext;
  /** `EMPTY_PATH` as long as the document has no file. */
  @observable.ref accessor path: string;
  /** Whether the page has changes that aren't in the file. */
  @observable.ref accessor isDirty = false;
  /** Counts what the page has said about its changes. */
  changeVersion = 0;
  /** What the file held when it was last read or written here. */
  contents: FileContents | undefined;

  constructor(path: string, kind: DocumentKind) {
    this.context = desktopConfig().fileContexts[kind];
    this.path = path;
  }

  get isBlank(): boolean {
    return this.path === EMPTY_PATH;
  }

  get filename(): string {
    return this.isBlank ? this.context.emptyFileName : FileSystem.pathInfo(this.path).name;
  }

  /** Notes what the page says, and answers the number that a save names for a document in this state. */
  reportChanges(isDirty: boolean): number {
    this.isDirty = isDirty;
    return ++this.changeVersion;
  }

  /** Notes a save of the document as it was at `version`. If the page has spoken since, there may be new changes. */
  commitSave(path: string, contents: FileContents, version: number): void {
    this.path = path;
    this.contents = contents;
    this.isDirty = this.changeVersion !== version;
  }
}
