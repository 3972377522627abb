/*
 * Presents the operations of `LocalSnapshots` as two rows of buttons within a drop area. Dropped
 * files take the same path as those chosen with "Upload", and the status below belongs to the
 * shared `snapshots` object.
 */
import { Button } from "@zorvy/design-system";
import type { DragEvent } from "react";
import { ActionRow } from "../../tasks/ActionRow.tsx";
import { TaskStatusView } from "../../tasks/TaskStatusView.tsx";
import type { LocalSnapshots } from "./localSnapshotsPlugin.tsx";

/** The buttons for snapshots. Files can also be dropped here. */
export function LocalFileDropZone({ snapshots }: { snapshots: LocalSnapshots }) {
  const drop = (event: DragEvent) => {
    // Without this, the browser would handle the dropped file itself and might leave the page.
    event.preventDefault();
    // Dragged text or links bring no files and are ignored.
    if (event.dataTransfer.files.length) void snapshots.uploadFromFile(event.dataTransfer.files);
  };
  const button = (text: string, run: () => unknown) => <Button onClick={() => void run()}>{text}</Button>;
  // `dragover` has to be cancelled too, because otherwise the browser doesn't accept the section
  // as a drop target.
  return (
    <section
      data-qa="LocalFileDropZone"
      aria-label="Snapshots"
      onDragOver={(event) => event.preventDefault()}
      onDrop={drop}
    >
      <ActionRow label="Clipboard">
        {button("Copy", () => snapshots.copyToClipboard())}
        {button("Paste", () => snapshots.pasteFromClipboard())}
        {button("Empty", () => snapshots.loadEmptyTemplate())}
      </ActionRow>
      <ActionRow label="Local file">
        {button("Save", () => snapshots.saveToLocal())}
        {button("Open", () => snapshots.openFromLocal())}
        {button("Clear", () => snapshots.deleteModel())}
        {button("Download", () => snapshots.downloadToFile())}
        {button("Upload", () => snapshots.pickFile())}
      </ActionRow>
      <TaskStatusView status={snapshots.status} />
    </section>
  );
}
