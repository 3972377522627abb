/*
 * Turns the marks, spans and dimensions of one opening into a list of stages, with a duration
 * where one can be computed. Tables fix the ids, the texts and the marks that bound each interval,
 * and `openMetricStages` fills in the numbers: first the intervals of the main process, then the
 * accumulated sums, then the intervals of the page. A stage whose data is absent stays in the list
 * with a null duration, so openings of the same kind yield the same ids. The times of both
 * processes are taken as they are, not converted to a common clock.
 */
import type { OpeningMeasurements } from "@zorvy/desktop-ipc";
import type { OpenMetricStage } from "@zorvy/desktop-ipc/devtools";
import type { Measurements } from "./Measurements.ts";
import type { OpenStages } from "./OpenStages.ts";

/**
 * `Mark` ties `from` and `to` to the names of one process's marks, so that a misspelt mark in a
 * table doesn't compile.
 */
type Interval<Mark> = [
  id: string,
  group: OpenMetricStage["group"],
  title: string,
  description: string,
  from: Mark,
  to: Mark,
];
type MainInterval = Interval<keyof OpenStages>;
type PageInterval = Interval<keyof OpeningMeasurements["marks"]>;

/**
 * These intervals may overlap, so their durations must not be added up: `filePreparation` goes on
 * while the page is loading.
 */
const MAIN: MainInterval[] = [
  ["probe", "file", "Определение формата", "По первым байтам файла выясняется, что в нём.", "probeStart", "probeDone"],
  [
    "sniff",
    "file",
    "Поиск формата внутри файла",
    "Имя файла не говорит о формате, поэтому файл читается целиком.",
    "sniffStart",
    "sniffDone",
  ],
  ["windowCreate", "runtime", "Создание окна", "Браузер создаёт окно.", "windowCreateStart", "windowCreated"],
  ["windowShow", "runtime", "Появление окна", "Окно ждёт первого кадра страницы.", "windowCreated", "readyToShow"],
  [
    "pageLoad",
    "runtime",
    "Загрузка страницы",
    "Страница загружается вместе со скриптами.",
    "navigationStart",
    "pageLoaded",
  ],
  [
    "filePreparation",
    "file",
    "Подготовка файла",
    "Процесс преобразования запускается и читает файл, пока загружается страница.",
    "initStart",
    "fileReady",
  ],
  ["fileRequest", "ipc", "Ответ странице", "Страница просит документ и получает его.", "askFile", "responseReady"],
];

// Each stage of the renderer begins where the previous one ends.
const PAGE: PageInterval[] = [
  [
    "beforeBootstrap",
    "runtime",
    "Загрузка кода",
    "Страница загружает и разбирает свои скрипты.",
    "navigationStart",
    "bootstrapStart",
  ],
  [
    "bootstrapToRequest",
    "runtime",
    "Запуск редактора",
    "Редактор запускается и готовится просить документ.",
    "bootstrapStart",
    "openFileStart",
  ],
  [
    "openFileRoundtrip",
    "ipc",
    "Получение файла",
    "Страница ждёт документ и принимает его.",
    "openFileStart",
    "snapshotReceived",
  ],
];
/**
 * Continues `PAGE` from `snapshotReceived` to `editorReady`. An absent mark empties both stages
 * that share it: without `documentSerialized`, neither `documentSerialization` nor
 * `documentInstall` has a duration.
 */
const DOCUMENT: PageInterval[] = [
  [
    "documentConversion",
    "model",
    "Построение документа",
    "Из полученных данных строится модель документа.",
    "snapshotReceived",
    "documentConverted",
  ],
  [
    "documentSerialization",
    "model",
    "Запись модели",
    "Окно для печати само записывает модель. Остальные получают её записанной.",
    "documentConverted",
    "documentSerialized",
  ],
  [
    "documentInstall",
    "model",
    "Показ документа",
    "Документ верстается, и его первая страница появляется на экране.",
    "documentSerialized",
    "editorReady",
  ],
];
/**
 * Covers the same span as `DOCUMENT`, from `snapshotReceived` to `editorReady`, and is used for
 * each kind other than "DOC".
 */
const SPREADSHEET: PageInterval[] = [
  [
    "spreadsheetBuild",
    "model",
    "Построение книги",
    "Из полученных данных строится модель книги.",
    "snapshotReceived",
    "spreadsheetModelReady",
  ],
  [
    "spreadsheetInstall",
    "model",
    "Показ книги",
    "Открытый лист появляется на экране.",
    "spreadsheetModelReady",
    "editorReady",
  ],
];

/** Work that is spread over several stages, or done in another process. */
const SUMS = [
  ["read", "Чтение файла", "Байты файла читаются с диска."],
  ["unzip", "Открытие архива", "Из файла извлекаются его части."],
  ["parseXml", "Разбор XML", "Части документа превращаются в деревья элементов."],
  ["hashAssets", "Хеширование вложений", "Картинки и другие вложения получают имена по содержимому."],
  ["convertMs", "Преобразование документа", "Из деревьев элементов строится модель документа."],
  ["serializeMs", "Запись модели", "Модель записывается в том виде, в котором она идёт странице."],
  ["encodeMs", "Запись для страницы", "Модель записывается так, чтобы страница её быстро прочла."],
  ["docId", "Идентификатор документа", "Документ получает идентификатор."],
  ["idAsk", "Передача идентификатора", "Страница узнаёт идентификатор."],
] as const;
const BETWEEN_PROCESSES = ["docId", "idAsk"];

/** Divides the opening of a document into its stages. */
export function openMetricStages({ main, renderer, dimensions }: Measurements): OpenMetricStage[] {
  const sums = SUMS.map(([id, title, description]): OpenMetricStage => {
    // A number reported by the utility process wins over the main process's own span, even if it
    // is 0. With neither, the duration is null. The stage's `process` follows from the same
    // choice.
    const reported = dimensions[`utility.${id}`];
    const isReported = typeof reported === "number";
    const unbounded = { from: null, to: null, startMs: null, endMs: null };
    const durationMs = isReported ? reported : (main.spans[id] ?? null);
    const process = isReported ? "utility" : "main";
    const group = BETWEEN_PROCESSES.includes(id) ? "ipc" : "file";
    return { id, process, group, title, description, measurement: "accumulated", ...unbounded, durationMs };
  });
  const page = [...PAGE, ...(dimensions.kind === "DOC" ? DOCUMENT : SPREADSHEET)];
  return [
    ...MAIN.map((interval) => measure(interval, "main", main.marks)),
    ...sums,
    ...page.map((interval) => measure(interval, "renderer", renderer?.marks ?? {})),
  ];
}

function measure(
  [id, group, title, description, from, to]: Interval<string>,
  process: OpenMetricStage["process"],
  marks: Readonly<Record<string, number | undefined>>,
): OpenMetricStage {
  // `??` keeps a mark at 0, which is a valid time.
  const [startMs, endMs] = [marks[from] ?? null, marks[to] ?? null];
  // Marks at 120 and 150 give 30, and equal marks give 0. Marks in reverse order give null, but
  // `startMs` and `endMs` are still returned, from which `openMetricsAnalysis` recognizes the
  // wrong order.
  const durationMs = startMs !== null && endMs !== null && endMs >= startMs ? endMs - startMs : null;
  return { id, process, group, title, description, measurement: "interval", from, to, startMs, endMs, durationMs };
}
