/*
 * Checks the diagnostic tools through their visible results: console output under a faked clock,
 * overlay shapes on a page that was really laid out, and the text and XML of a document after
 * samples were added.
 */
import "@zorvy/mapper/testing";
import { overlayLayers } from "@zorvy/core";
import { service } from "@zorvy/signals";
import { afterEach, expect, test, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { currentPages } from "../testing/currentPages.ts";
import { findFaults } from "../testing/findFaults.ts";
import { openEditor } from "../testing/index.ts";
import { p, run } from "../testing/xml.ts";
import { addSamples } from "./addSamples.ts";
import { debugDrawOptions } from "./DebugDrawOptions.ts";
import { RecordingTimeMetrics } from "./RecordingTimeMetrics.ts";

// Gives back the real clock and console, which the first test replaces.
afterEach(() => vi.restoreAllMocks());

test("a timer prints the sum of its spans, and then starts at 0 again", () => {
  const log = vi.spyOn(console, "log").mockReturnValue();
  let now = 0;
  vi.spyOn(performance, "now").mockImplementation(() => now);
  const metrics = new RecordingTimeMetrics();
  // Recording is still off here, so this mark must not appear in the output.
  metrics.time("Unseen").stop();
  metrics.setEnabled();
  const timer = metrics.time("Work");
  now = 2;
  // A start while the timer is running counts as a call but keeps the first start time, so this
  // span lasts from 0 to 10.
  metrics.time("Work");
  now = 10;
  timer.pause();
  now = 100;
  // The pause from 10 to 100 isn't counted. The second span adds 2.5 to 10, which makes 12.5 ms in
  // 3 calls.
  metrics.time("Work");
  now = 102.5;
  timer.stop();
  // Prints nothing, because the first stop has reset the call count to 0.
  timer.stop();
  metrics.time("Work");
  // A third of a millisecond is rounded to 0.333, and a single call is printed without a count.
  now += 1 / 3;
  timer.stop();
  expect(log.mock.calls.flat()).toEqual(["Work 3 calls: 12.5 ms", "Work: 0.333 ms"]);
});

test("page areas are displayed in the colours that are set for them", async () => {
  await openEditor(`${p(run("text"))}<w:tbl><w:tblGrid/><w:tr><w:tc>${p("")}</w:tc></w:tr></w:tbl>${p("")}`);
  service.instantiate(debugDrawOptions);
  const shown = () => {
    const [page] = currentPages();
    return overlayLayers.layers.flatMap(({ name, shapesOn }) => (name === "debug" ? shapesOn(page!, 0) : []));
  };
  expect(shown()).toEqual([]);
  debugDrawOptions.pageAreaStrokeStyle = "red";
  debugDrawOptions.headerAreaBackgroundStyle = "blue";
  debugDrawOptions.showCellSlotAllocatorBorderColor = "green";
  // The order is that of the list built by `#shapesOn`, not the order in which the colours were
  // set. The only table cell gives the one green outline.
  expect(shown().map(({ kind, color }) => `${kind} ${color}`)).toEqual(["outline red", "fill blue", "outline green"]);
  expect(shown()[0]).toMatchObject({ x: 0, y: 0, width: currentPages()[0]!.width });
});

test("the sample equation is added once, and saved as an equation", async () => {
  const editor = await openEditor(p(run("text")));
  await addSamples({ equation: true });
  // Finds the equation at the beginning and leaves the document as it is, so the expected text has
  // a single "◻".
  await addSamples({ equation: true });
  commandManager.undo();
  commandManager.redo();
  expect(editor.plainText).toBe("◻¶text¶");
  expect(editor.savedBody).toMatch(/^<w:p[^>]*><m:oMathPara>.*<m:f><m:num>.*<m:rad>.*<m:sSup>.*<m:den>.*2a/);
});

test("the other samples leave a valid document", async () => {
  const editor = await openEditor(p(run("text")));
  await addSamples({ link: true, headers: true });
  // The second run replaces the blocks of the first, so each sample text is expected only once in
  // the footer.
  await addSamples({ headers: true });
  expect(editor.plainText).toBe("a  hello ¶ link  b¶text¶");
  expect(findFaults(editor.document)).toEqual([]);
  const footer = editor.savedPart(editor.document.sections[0]!.footer.even!.target!)!;
  expect(footer).toContain('<w:color w:val="FF0000"/>');
  expect(footer.match(/(?<=<w:t>)[^<]+/g)!.join("|")).toBe(
    "Sample even footer top|a | hello its a link at footer | link | b|Left-Top|Top-Right|Left-Bottom|Bottom-Right|Sample even footer bottom",
  );
});
