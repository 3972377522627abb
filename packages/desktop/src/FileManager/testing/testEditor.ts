/*
 * Acts as an editor page in tests: it opens a document over the conversion channel, keeps its
 * parts as a snapshot, and answers requests to finish edits, capture a recovery copy or save.
 * `open` has to finish first, because writing, inserting a picture and capturing use the snapshot
 * it stores. An edit changes the snapshot and then reports it as dirty, and the version in the
 * reply later shows whether a save is still up to date.
 */
import { DocumentKind } from "@zorvy/constants";
import { encodePackage, type PackageSnapshot, packageSnapshot } from "@zorvy/core-contracts";
import {
  BinaryTransfer,
  bindPageTable,
  type CapturedAsset,
  type ConversionMethods,
  type ConversionReply,
  conversionChannels,
  DirtyState,
  decodeValue,
  editorWindowChannels,
  MessageChannelPort,
  registerHandlers,
} from "@zorvy/desktop-ipc";
import { type NamespaceContext, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { unwrap } from "@zorvy/utils";

/**
 * A minimal renderer that can edit a document, whose text is that of the first paragraph. Available to tests as
 * `editor`.
 */
export default function testEditor(): void {
  const api = bindPageTable(editorWindowChannels());
  let opened: { snapshot: PackageSnapshot; context: NamespaceContext };
  let version = 0;
  let begun: string | undefined;
  const assets: CapturedAsset[] = [];

  const report = async (state: DirtyState) => {
    version = unwrap(await api.FileStateChanged.ask(state));
  };
  const write = async (text: string) => {
    setText(text);
    await report(DirtyState.DIRTY);
  };
  // Replaces the whole body with one paragraph. As `open` calls this too, further paragraphs of
  // the opened document are gone from the snapshot even before the first edit.
  const setText = (text: string) => {
    const paragraph = { t_: "w:p", c_: [{ t_: "w:r", c_: [{ t_: "w:t", v_: text }] }] };
    opened.snapshot["word/document.xml"] = { t_: "w:document", c_: [{ t_: "w:body", c_: [paragraph] }] };
  };
  // Each question gets a channel of its own: `port2` travels with the posted message and the reply
  // arrives at `port1`. That is why the fixed id 1 can't clash with another question.
  const ask = async <Method extends keyof ConversionMethods>(
    method: Method,
    input: ConversionMethods[Method]["input"],
  ): Promise<ConversionMethods[Method]["payload"]> => {
    const { port1, port2 } = new MessageChannel();
    const port = new MessageChannelPort(port1);
    const transfer = new BinaryTransfer((frame) => port.postMessage(frame));
    // Frames for which `accept` returns nothing are passed over. A port that closes before the
    // reply rejects the promise, so the question doesn't wait forever; closing it afterwards has
    // no effect.
    const reply = new Promise<ConversionReply<Method>>((resolve, reject) => {
      port.on("message", (frame) => {
        const message = transfer.accept(frame);
        if (message) resolve(unwrap(message) as ConversionReply<Method>);
      });
      port.on("close", () => reject(new Error("The port has closed")));
    });
    port.start();
    postMessage({ channel: conversionChannels[DocumentKind.DOC] }, "*", [port2]);
    void transfer.send({ id: 1, method, input });
    const { result } = await reply;
    port.close();
    return unwrap(result);
  };

  const capture = () => {
    const transformer = new OoxmlTransformer();
    transformer.ctx = opened.context;
    return { snapshot: encodePackage(opened.snapshot, transformer), assets };
  };

  const editor = {
    api,
    saveQuestions: [] as boolean[],
    /** Called before a recovery copy captures the document. */
    whileCapturing: async (_isUrgent: boolean) => {},
    async open() {
      const { chunk, source } = await ask("openDocument", null);
      const snapshot = packageSnapshot(source.parts.map(([path, value]) => [path, decodeValue(value)]));
      opened = { snapshot, context: source.context };
      const text = chunk.flatMap(decodeValue).find((token) => typeof token === "string") ?? "";
      setText(text);
      await api.Metric.ask({ timeOriginMs: performance.timeOrigin, marks: { navigationStart: 0, editorReady: 1 } });
      return text;
    },
    write,
    /** Starts typing `text`, which reaches the document only when a save or a test finishes the edit. */
    beginToWrite(text: string) {
      begun = text;
    },
    insertPicture(content: string) {
      // The index is the picture's position in `assets`, so it must be read before the push: the
      // first picture gets 0, the second 1.
      const reference = { userId: 1, index: assets.length };
      assets.push({ reference, bytes: new TextEncoder().encode(content) });
      opened.snapshot["word/media/image.png"] = { t_: "asset", ...reference, hash: "", size: content.length };
    },
    readAsset: async (index: number) => [...((await ask("asset", index)) ?? [])],
  };
  registerHandlers(api, {
    Id: (_, ok) => ok(),
    FileInfo: (_, ok) => ok(),
    UserName: (_, ok) => ok(),
    FinishEdits: async (_, ok) => {
      // Compares with `undefined` because an empty string is an edit as well, one that clears the
      // text.
      if (begun !== undefined) await write(begun);
      begun = undefined;
      return ok();
    },
    CaptureRecoverySnapshot: async (isUrgent, ok) => {
      // The capture comes after this wait, so it includes what a test changes in the meantime.
      await editor.whileCapturing(isUrgent);
      return ok(capture());
    },
    SaveQuestion: (isOpen, ok) => {
      editor.saveQuestions.push(isOpen);
      return ok();
    },
    TriggerSave: async (saveType) => {
      // An edit can arrive while the save runs. If the version goes from 3 to 4 meanwhile, the
      // document is reported as dirty; if it is still 3, as clean. A failed save reports nothing.
      const saved = version;
      const answer = await api.SaveFile.ask({ ...capture(), saveType, snapshotVersion: saved });
      if (answer.ok) await report(version === saved ? DirtyState.CLEAN : DirtyState.DIRTY);
      return answer;
    },
  });
  Object.assign(window, { editor });
}
