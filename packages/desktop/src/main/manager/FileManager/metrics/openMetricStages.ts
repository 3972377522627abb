/*
 * Turns the raw marks and sums of one opening into a flat list of rows. Tables name the two marks
 * that bound each interval, and `measure` looks these up among the marks of the main process or of
 * the page. Accumulated work has no bounds and comes from the reported dimensions or from the main
 * process's spans. A stage without data keeps its row, with nulls.
 */
import type { OpeningMeasurements } from "@zorvy/desktop-ipc";
import type { OpenStages } from "../../WindowManager/EditedDocument.ts";
import type { Measurements } from "./Measurements.ts";

/** A part of an opening: the time between two marks, or the sum of some work. What wasn't measured is null. */
export interface OpenMetricStage {
  id: string;
  process: "main" | "renderer" | "utility";
  group: "window" | "file" | "ipc" | "page";
  title: string;
  measurement: "interval" | "accumulated";
  from: string | null;
  to: string | null;
  /**
   * Counted from the time origin of the row's own process, so main and page values can't be
   * compared directly.
   */
  startMs: number | null;
  endMs: number | null;
  durationMs: number | null;
}

/**
 * Binding `Mark` to the keys of the marks makes a misspelt name in the tables a type error.
 */
type Interval<Mark> = [id: string, title: string, from: Mark, to: Mark];
type PageInterval = Interval<keyof OpeningMeasurements["marks"]>;

const WINDOW: Interval<keyof OpenStages>[] = [
  ["windowCreate", "Создание окна", "windowCreateStart", "windowCreated"],
  ["windowShow", "Появление окна", "windowCreated", "readyToShow"],
  ["pageLoad", "Загрузка страницы", "navigationStart", "pageLoaded"],
];
const FILE: Interval<keyof OpenStages>[] = [
  ["probe", "Определение формата", "probeStart", "probeDone"],
  ["filePreparation", "Подготовка файла", "initStart", "fileReady"],
  ["fileRequest", "Ответ странице", "askFile", "responseReady"],
];

// Each stage of a page begins where the one before ends.
const PAGE: PageInterval[] = [
  ["beforeBootstrap", "Загрузка кода", "navigationStart", "bootstrapStart"],
  ["bootstrapToRequest", "Запуск редактора", "bootstrapStart", "openFileStart"],
  ["openFileRoundtrip", "Получение файла", "openFileStart", "snapshotReceived"],
];
const DOCUMENT: PageInterval[] = [
  ["documentConversion", "Преобразование документа", "snapshotReceived", "documentConverted"],
  ["documentSerialization", "Запись модели", "documentConverted", "documentSerialized"],
  ["documentInstall", "Показ документа", "documentSerialized", "editorReady"],
];
const SPREADSHEET: PageInterval[] = [
  ["spreadsheetBuild", "Построение книги", "snapshotReceived", "spreadsheetModelReady"],
  ["spreadsheetInstall", "Показ книги", "spreadsheetModelReady", "editorReady"],
];

/**
 * Without `as const` the groups would widen to `string` and no longer fit `OpenMetricStage`.
 */
const SUMS = [
  ["read", "file", "Чтение файла"],
  ["unzip", "file", "Открытие архива"],
  ["parseXml", "file", "Разбор XML"],
  ["hashAssets", "file", "Хеширование вложений"],
  ["docId", "ipc", "Идентификатор документа"],
  ["idAsk", "ipc", "Передача идентификатора"],
] as const;

/** Divides an opening into its stages. */
export function openMetricStages({ main, renderer, dimensions }: Measurements): OpenMetricStage[] {
  const sums = SUMS.map(([id, group, title]): OpenMetricStage => {
    const reported = dimensions[`utility.${id}`];
    // A dimension may also be a string or a boolean. If `utility.read` is 12, the row says 12 ms
    // in `utility`, whatever the main process has under `read`; a reported 0 counts too.
    const isReported = typeof reported === "number";
    const unbounded = { from: null, to: null, startMs: null, endMs: null };
    const durationMs = isReported ? reported : (main.spans[id] ?? null);
    const process = isReported ? "utility" : "main";
    return { id, process, group, title, measurement: "accumulated", ...unbounded, durationMs };
  });
  // Both continuations start at `snapshotReceived`, where `PAGE` ends. Any kind but `DOC`, even a
  // missing one, takes the spreadsheet stages.
  const page = [...PAGE, ...(dimensions.kind === "DOC" ? DOCUMENT : SPREADSHEET)];
  return [
    ...WINDOW.map((interval) => measure(interval, "main", "window", main.marks)),
    ...FILE.map((interval) => measure(interval, "main", "file", main.marks)),
    ...sums,
    ...page.map((interval) => measure(interval, "renderer", "page", renderer?.marks ?? {})),
  ];
}

function measure(
  [id, title, from, to]: Interval<string>,
  process: OpenMetricStage["process"],
  group: OpenMetricStage["group"],
  marks: Readonly<Record<string, number | undefined>>,
): OpenMetricStage {
  const [startMs, endMs] = [marks[from] ?? null, marks[to] ?? null];
  // Compared with null because 0 is a real mark: from 0 to 120 gives 120. Marks in the wrong
  // order, such as 100 and 80, stay in the row but give no duration.
  const durationMs = startMs !== null && endMs !== null && endMs >= startMs ? endMs - startMs : null;
  return { id, process, group, title, measurement: "interval", from, to, startMs, endMs, durationMs };
}
