/*
 * Offers a settings panel that logs the document's pictures and relationships to the console, and
 * can draw the pictures at a limited size. The choice to draw and the size live in observable
 * options that are persisted, while a `TaskStatus` follows only the asynchronous listing of
 * relationships. The pictures come from the editor's asset records, the relationships from a new
 * capture of the document at each click.
 */
import { Button, NumberField, Switch } from "@zorvy/design-system";
import { desktopService, documentAssets } from "@zorvy/editor-shared";
import type { AssetRecord } from "@zorvy/graphics";
import { observable } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { useEffect, useState } from "react";
import { definePlugin } from "../../host/Plugin.ts";
import { ActionRow } from "../../tasks/ActionRow.tsx";
import { TaskStatus } from "../../tasks/TaskStatus.ts";
import "./assetsPlugin.css";

/** In pixels. */
const SIZES = { min: 16, max: 999 };

/**
 * Both fields are persisted by name, so renaming one also means changing its `persist` call.
 */
class AssetOptions {
  @observable.ref accessor drawAssets = false;
  @observable.ref accessor drawAssetSize = 64;
}

/** Lists the document's pictures and the relationships of its parts. */
export const assetsPlugin = definePlugin({
  id: "core.drawAssets",
  meta: { title: "Assets", description: "Картинки документа и связи его частей.", order: 200 },
  init({ persist, addSettings }) {
    const options = new AssetOptions();
    const status = new TaskStatus();
    persist(options, "drawAssets");
    persist(options, "drawAssetSize");
    addSettings(() => (
      <>
        <ActionRow status={status}>
          <Button onClick={listPictures}>List pictures</Button>
          <Button
            // Web pages can't read the document's package.
            isDisabled={!("capture" in desktopService)}
            onClick={() => void status.run("assets.listRelationships", listRelationships)}
          >
            List relationships
          </Button>
          <Switch
            label="Draw assets"
            isSelected={options.drawAssets}
            onChange={(isOn) => (options.drawAssets = isOn)}
          />
        </ActionRow>
        {options.drawAssets && (
          <ActionRow label="using max.">
            <NumberField
              label="using max."
              isLabelHidden
              testId="devtools-draw-asset-size"
              {...SIZES}
              decimals={0}
              unit="px"
              value={options.drawAssetSize}
              onChange={(size) => (options.drawAssetSize = size)}
            />
          </ActionRow>
        )}
        {options.drawAssets && (
          <ul className="zrv-devtools-assets">
            {documentAssets().assets.map((record) => (
              <Asset key={record.id} record={record} size={options.drawAssetSize} />
            ))}
          </ul>
        )}
      </>
    ));
  },
});

const Asset = observer(({ record: { id, source, status }, size }: { record: AssetRecord; size: number }) => {
  const [address, setAddress] = useState<string>();
  // An object URL keeps its data alive until it is revoked. The cleanup does this when the source
  // changes or the item goes away. A record that never had a source shows just its id and status.
  useEffect(() => {
    if (!source) return;
    const url = URL.createObjectURL(source);
    setAddress(url);
    return () => URL.revokeObjectURL(url);
  }, [source]);
  return (
    <li>
      {address && <img src={address} alt="" style={{ maxWidth: size, maxHeight: size }} />}
      {id} {status}
    </li>
  );
});

function listPictures(): void {
  console.table(
    documentAssets().assets.map(({ id, status, source, hash }) => {
      // Type and size stay undefined for a picture without a source.
      return { id, status, type: source?.type, bytes: source?.size, hash };
    }),
  );
}

/**
 * Needs a `desktopService` with `capture`, for which the button checks. A failure ends up in the
 * `TaskStatus` that runs this.
 */
async function listRelationships(): Promise<void> {
  const { snapshot } = await desktopService.capture();
  const rows = Object.entries(snapshot).flatMap(([part, content]) => {
    // An empty array adds no rows, so parts with another ending or without binary content are
    // skipped.
    if (!part.endsWith(".rels") || !(content instanceof Uint8Array)) return [];
    const { documentElement } = new DOMParser().parseFromString(new TextDecoder().decode(content), "text/xml");
    // Each child of the root element becomes a row. Only the last segment of a type is kept: one
    // that ends in `/relationships/image` is listed as `image`.
    return Array.from(documentElement.children, (relationship) => ({
      part,
      id: relationship.getAttribute("Id"),
      type: relationship.getAttribute("Type")?.split("/").at(-1),
      target: relationship.getAttribute("Target"),
    }));
  });
  console.table(rows);
}
