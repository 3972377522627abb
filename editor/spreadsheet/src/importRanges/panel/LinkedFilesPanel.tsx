/*
 * Shows the files that the workbook takes data from, with buttons to update or unlink one or all
 * of them. The list, the highlighted file and the running update live in `linkedFilesStore`; the
 * components only read them and call its methods. A click on a name changes the highlight in the
 * store, and the sheet draws the frames from there. A click on a range goes to its cells.
 */
import { Button, IconButton, Typography } from "@zorvy/design-system";
import { appStore } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { useEffect } from "react";
import { formatRanges } from "../../fields/rangeTexts.ts";
import { sheetScene } from "../../grid/SheetScene.ts";
import { rangeFilledBy } from "../../outside/rangeFilledBy.ts";
import { goToRange } from "../../selection/goToRange.ts";
import type { LinkedFile } from "../ImportRangesStore.ts";
import { linkedFilesStore } from "../LinkedFilesStore.ts";
import { t } from "../messages.ts";
import "./LinkedFilesPanel.css";

/** The linked files. Clicking one frames its cells on the sheet. */
export const LinkedFilesPanel = observer(() => {
  const { files, isUpdating } = linkedFilesStore;
  // The frames are passed as a function, so the sheet can ask for the current ones while the panel
  // is open. The store outlives the panel, so closing must also reset the highlight, or the file
  // would still be marked when the panel opens again.
  useEffect(() => {
    const remove = sheetScene.addFrames(() => linkedFilesStore.framed);
    return () => {
      remove();
      linkedFilesStore.highlight(undefined);
    };
  }, []);
  // This return has to come after the effect, because React needs the same hooks in every render,
  // also when the last file is unlinked.
  if (!files.length) return <Typography color="secondary">{t("empty")}</Typography>;
  return (
    <div className="zrv-linked-files">
      {files.length > 1 && (
        <div className="zrv-linked-files-head">
          <Button iconLeft="refresh" isDisabled={isUpdating} onClick={() => linkedFilesStore.update(files)}>
            {t("update_all")}
          </Button>
          <Button
            iconLeft="unlink"
            isDisabled={appStore.isReadonly}
            testId="unlink-all"
            onClick={() => linkedFilesStore.unlink(files)}
          >
            {t("unlink_all")}
          </Button>
        </div>
      )}
      <ul>
        {files.map((file) => (
          <File key={file.url} file={file} />
        ))}
      </ul>
    </div>
  );
});

/**
 * A file can be updated only while no update is running and once its own loading has ended, in
 * success or failure. Unlinking depends only on whether the workbook can be edited.
 */
const File = observer(({ file }: { file: LinkedFile }) => {
  const { url, status, cells } = file;
  // A second click on the highlighted file removes the highlight.
  const isHighlighted = linkedFilesStore.highlighted === url;
  return (
    <li className="zrv-linked-file" data-current={isHighlighted} data-testid="linked-file">
      <button
        type="button"
        className="zrv-linked-file-name"
        aria-pressed={isHighlighted}
        title={url}
        onClick={() => linkedFilesStore.highlight(isHighlighted ? undefined : url)}
      >
        {nameOf(url)}
      </button>
      <IconButton
        icon="refresh"
        size="sm"
        label={t("update")}
        testId="update-file"
        isDisabled={linkedFilesStore.isUpdating || !["loaded", "failed"].includes(status)}
        onClick={() => linkedFilesStore.update([file])}
      />
      <IconButton
        icon="unlink"
        size="sm"
        label={t("unlink")}
        testId="unlink-file"
        isDisabled={appStore.isReadonly}
        onClick={() => linkedFilesStore.unlink([file])}
      />
      <div className="zrv-linked-file-cells">
        {status !== "loaded" && <Typography typography="body-sm-regular">{t(status)}</Typography>}
        {cells.map((cell) => {
          // The button names and selects the whole range that the formula fills, not just the cell
          // that holds it.
          const path = rangeFilledBy(cell);
          return (
            <Button key={cell.join()} view="link" size="sm" onClick={() => goToRange(path)}>
              {formatRanges([path], -1)}
            </Button>
          );
        })}
      </div>
    </li>
  );
});

/** Returns the last non-empty part of the path in an address. */
function nameOf(url: string): string {
  // For example, "docs/Plan%202/?x=1" loses its query, the empty part after the last slash is
  // passed over, and "Plan%202" becomes "Plan 2".
  const name = url.split(/[?#]/)[0]!.split("/").findLast(Boolean) ?? url;
  // Decoding throws on a stray percent sign, as in "50%"; the name is then shown as it is.
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
