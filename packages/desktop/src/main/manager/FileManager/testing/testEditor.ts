/*
 * Puts an `editor` object on the page's `window`, through which a test opens, changes and inspects
 * a document. `open` has to come first, because it fills `opened`, which `write` edits in place
 * and the save handler encodes. `version` holds the latest number answered to a change report, and
 * a save sends it along.
 */
import { DocumentKind } from "@zorvy/constants";
import { encodePackage } from "@zorvy/core-contracts";
import {
  BinaryTransfer,
  bindPageTable,
  type ConversionMethods,
  type ConversionReply,
  conversionChannels,
  DirtyState,
  decodeValue,
  editorWindowChannels,
  MessageChannelPort,
  type OpenedPackage,
  registerHandlers,
} from "@zorvy/desktop-ipc";
import { type OOJSON, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { unwrap } from "@zorvy/utils";

/** The smallest page that can edit a document: its text is that of the first paragraph. Tests reach it as `editor`. */
export default function testEditor(): void {
  const api = bindPageTable(editorWindowChannels());
  let opened: OpenedPackage;
  let version = 0;

  const report = async (state: DirtyState) => {
    version = unwrap(await api.FileStateChanged.ask(state));
  };
  // Searches depth first, so the first match in document order wins.
  const find = (name: string, element = opened.snapshot["word/document.xml"] as OOJSON): OOJSON | undefined =>
    element.t_ === name ? element : element.c_?.map((child) => find(name, child)).find((found) => found);
  const ask = async <Method extends keyof ConversionMethods>(
    method: Method,
    input: ConversionMethods[Method]["input"],
  ): Promise<ConversionMethods[Method]["payload"]> => {
    // Each request has a channel of its own, which is why its `id` can be 1 every time.
    const { port1, port2 } = new MessageChannel();
    const port = new MessageChannelPort(port1);
    const transfer = new BinaryTransfer((frame) => port.postMessage(frame));
    const reply = new Promise<ConversionReply<Method>>((resolve, reject) => {
      port.on("message", (frame) => {
        const message = transfer.accept(frame);
        if (message) resolve(unwrap(message) as ConversionReply<Method>);
      });
      // Without this, a port that closes early would leave the request waiting forever. Once a
      // reply has come, the rejection has no effect.
      port.on("close", () => reject(new Error("The port has closed")));
    });
    port.start();
    postMessage({ channel: conversionChannels[DocumentKind.DOC] }, "*", [port2]);
    void transfer.send({ id: 1, method, input });
    const { result } = await reply;
    port.close();
    return unwrap(result);
  };

  registerHandlers(api, {
    Id: (_, ok) => ok(),
    FileInfo: (_, ok) => ok(),
    UserName: (_, ok) => ok(),
    TriggerSave: async (saveType) => {
      const transformer = new OoxmlTransformer();
      transformer.ctx = opened.context;
      const snapshot = encodePackage(opened.snapshot, transformer);
      const answer = await api.SaveFile.ask({ snapshot, assets: [], saveType, snapshotVersion: version });
      // A failed save leaves the document dirty.
      if (answer.ok) await report(DirtyState.CLEAN);
      return answer;
    },
  });
  Object.assign(window, {
    editor: {
      async open() {
        const { chunk, source } = await ask("openDocument", null);
        opened = decodeValue(source);
        const text = find("w:t")?.v_ ?? "";
        // An empty document skips the check, as there is no text to look for.
        if (text && !decodeValue(chunk).includes(text)) throw new Error("The model lacks the text");
        return text;
      },
      async write(text: string) {
        // Replaces everything in the first paragraph, its properties included, with a single run.
        find("w:p")!.c_ = [{ t_: "w:r", c_: [{ t_: "w:t", v_: text }] }];
        await report(DirtyState.DIRTY);
      },
      // Spreads the bytes into a plain array of numbers; a missing asset gives an empty one.
      readAsset: async (index: number) => [...((await ask("asset", index)) ?? [])],
    },
  });
}
