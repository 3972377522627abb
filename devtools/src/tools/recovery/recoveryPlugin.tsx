/*
 * Produces a copy of the open document and offers it as a file or as a link. The console object
 * and the settings share one `RecoveryCopies`, so a URL requested in the console also appears as a
 * link in the settings. Each request makes a fresh copy through `upload`. A download gives its
 * copy up at once, while a requested URL is kept until the next request or the cleanup.
 */
import { Button, Link } from "@zorvy/design-system";
import { exportService } from "@zorvy/editor-shared";
import { observable } from "@zorvy/signals";
import { documentName } from "../../files/documentName.ts";
import { captureParts, packParts } from "../../files/packageParts.ts";
import { definePlugin, type Plugin } from "../../host/Plugin.ts";
import { ActionRow } from "../../tasks/ActionRow.tsx";
import { TaskStatus } from "../../tasks/TaskStatus.ts";

/**
 * Saves a copy of the document's current state, even if its file or session is lost. `upload` stores a copy and returns
 * its URL. By default, the copy is kept in memory.
 */
export function recoveryPlugin(upload = keepInPage): Plugin {
  return definePlugin({
    id: "core.recovery",
    meta: { title: "Recovery", description: "Копия документа из страницы: `devtools.recovery`.", order: 160 },
    init({ expose, addSettings, un }) {
      const copies = new RecoveryCopies(upload);
      // The kept copy outlives the call that made it, so its release is registered before any copy
      // can be made.
      un(() => copies.forget());
      expose("recovery", {
        downloadFile: () => copies.downloadFile(),
        getDownloadUrl: () => copies.getDownloadUrl(),
      });
      addSettings(() => (
        <ActionRow label="Actions" status={copies.status}>
          <Button isDisabled={copies.status.value === "running"} onClick={() => void copies.downloadFile()}>
            Download file
          </Button>
          <Button isDisabled={copies.status.value === "running"} onClick={() => void copies.getDownloadUrl()}>
            Get download url
          </Button>
          {copies.downloadUrl && (
            <span>
              Download url:{" "}
              <Link href={copies.downloadUrl} target="_self" download={documentName()}>
                {documentName()}
              </Link>
            </span>
          )}
        </ActionRow>
      ));
    },
  });
}

class RecoveryCopies {
  /**
   * Both actions report to this one status, which disables both buttons while either of them runs.
   */
  readonly status = new TaskStatus();
  @observable.ref accessor downloadUrl = "";
  readonly #upload: () => Promise<string>;

  constructor(upload: () => Promise<string>) {
    this.#upload = upload;
  }

  downloadFile(): Promise<void> {
    return this.status.run("recovery.downloadFile", async () => {
      const url = await this.#upload();
      const response = await fetch(url);
      // `fetch` resolves for HTTP errors too; without this check an error page would be saved as
      // the document.
      if (!response.ok) throw new Error(`The copy can't be fetched: ${response.status}`);
      await exportService.execute(documentName(), () => response.blob());
      // The URL is released only after the export, because the content is read through it.
      release(url);
    });
  }

  async getDownloadUrl(): Promise<string> {
    await this.status.run("recovery.getDownloadUrl", async () => {
      // The old copy goes first, so two kept copies don't take up memory together. If the upload
      // then fails, no outdated link remains.
      this.forget();
      this.downloadUrl = await this.#upload();
    });
    return this.downloadUrl;
  }

  /**
   * Gives up the kept copy and clears the link, which the settings then stop showing.
   */
  forget(): void {
    release(this.downloadUrl);
    this.downloadUrl = "";
  }
}

/**
 * Packs the parts captured from the page into one file and returns an object URL, which is valid
 * only while this page lives.
 */
async function keepInPage(): Promise<string> {
  const file = await packParts(await captureParts());
  return URL.createObjectURL(new Blob([file as Uint8Array<ArrayBuffer>]));
}

/** A blob keeps the whole file in memory until its URL is revoked. */
function release(url: string): void {
  // Only object URLs are the page's to revoke. A copy stored elsewhere by `upload` is left where
  // it is.
  if (url.startsWith("blob:")) URL.revokeObjectURL(url);
}
