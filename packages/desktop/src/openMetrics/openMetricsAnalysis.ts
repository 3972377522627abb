/*
 * Checks the measurements of one opening and derives figures that no single mark gives. The stages
 * are computed anew from the marks and compared with the given ones, and contradictions are
 * collected in `errors` as messages instead of being thrown. Two helpers then fill in fields of
 * the shared `analysis` object that start as null and stay so where marks are missing or
 * contradictory. `compareClocks` has to come last, because it gives no opening time once an error
 * has been found.
 */
import type { OpenMetricStage, OpenMetricsAnalysis } from "@zorvy/desktop-ipc/devtools";
import { isValidTime } from "./isValidTime.ts";
import type { Measurements } from "./Measurements.ts";
import { openMetricStages } from "./openMetricStages.ts";

const ROUNDING_MS = 1e-6;
const PREPARATION_STEPS = ["read", "unzip", "parseXml", "hashAssets"];

/** Compares the reported stages with those that follow from the marks. */
export function openMetricsAnalysis(
  measured: Measurements & { stages: readonly OpenMetricStage[] },
): OpenMetricsAnalysis {
  const stages = openMetricStages(measured);
  const ofPage = stages.filter(({ process }) => process === "renderer");
  const analysis: OpenMetricsAnalysis = {
    errors: [...findWrongValues(measured), ...stages.flatMap((stage) => findWrongStage(stage, measured.stages))],
    missingRendererStages: ofPage.filter(({ durationMs }) => durationMs === null).map(({ id }) => id),
    rendererAccountedMs: totalOf(ofPage),
    openFileUnattributedMs: null,
    filePreparationUnattributedMs: null,
    openingToReady: null,
    readyNotificationDelay: null,
    timeOriginDisagreementMs: null,
  };
  accountForPreparation(analysis, stages);
  compareClocks(analysis, measured);
  return analysis;
}

function findWrongValues({ main, renderer }: Measurements): string[] {
  const scopes = { main: main.marks, "main spans": main.spans, renderer: renderer?.marks ?? {} };
  return Object.entries(scopes).flatMap(([scope, values]) =>
    Object.entries(values)
      .filter(([, value]) => value !== undefined && !isValidTime(value))
      .map(([name]) => `Некорректное значение ${scope}.${name}.`),
  );
}

/**
 * A stage that wasn't given is only an error if the marks yield a duration for it.
 */
function findWrongStage(stage: OpenMetricStage, given: readonly OpenMetricStage[]): string[] {
  const { id, startMs, endMs, durationMs } = stage;
  const known = given.find((one) => one.id === id);
  if (!known && durationMs === null) return [];
  const agrees = (["startMs", "endMs", "durationMs"] as const).every((field) =>
    isSameTime(stage[field], known?.[field]),
  );
  return [
    ...(agrees ? [] : [`Этап ${id} не соответствует исходным отметкам.`]),
    ...(startMs !== null && endMs !== null && endMs < startMs ? [`Обратный порядок отметок: ${id}.`] : []),
  ];
}

/**
 * Null agrees only with null, not with an absent value. The times 10 and 10.0000005 agree.
 */
function isSameTime(time: number | null, given: number | null | undefined): boolean {
  if (time === null || typeof given !== "number") return time === given;
  return Math.abs(time - given) <= ROUNDING_MS;
}

function accountForPreparation(analysis: OpenMetricsAnalysis, stages: OpenMetricStage[]): void {
  const whole = stages.filter(({ id }) => id === "filePreparation");
  const steps = stages.filter(({ id }) => PREPARATION_STEPS.includes(id));
  if ([...whole, ...steps].some(({ durationMs }) => durationMs === null)) return;
  // With a preparation of 100 ms and steps of 20, 10, 30 and 15 ms, 25 ms are unattributed. A rest
  // below zero by no more than the rounding error counts as 0.
  const rest = totalOf(whole) - totalOf(steps);
  if (rest >= -ROUNDING_MS) analysis.filePreparationUnattributedMs = Math.max(0, rest);
  else analysis.errors.push("Сумма последовательных операций превышает время подготовки файла.");
}

/**
 * The main process responds between the renderer's request and its receipt of the response, which limits the possible
 * difference of their clocks.
 */
function compareClocks(analysis: OpenMetricsAnalysis, { main, renderer }: Measurements): void {
  const { askFile, responseReady, openStart, editorReadyReceived } = main.marks;
  if (!renderer || askFile === undefined || responseReady === undefined) return;
  const { openFileStart, snapshotReceived, editorReady } = renderer.marks;
  if (openFileStart === undefined || snapshotReceived === undefined) return;
  // Both are limits for the number to add to a renderer time to get main time. With a request sent
  // at 100 and answered at 160 by the renderer's clock, and handled from 330 to 370 by main's, the
  // response gives at least 370 - 160 = 210 and the request at most 330 - 100 = 230.
  const least = responseReady - snapshotReceived;
  const most = askFile - openFileStart;
  if (least > most || responseReady < askFile) {
    analysis.errors.push("Обработка OpenFile в main не помещается в roundtrip renderer. Проверьте часы и навигацию.");
    return;
  }
  const claimed = renderer.timeOriginMs - main.timeOriginMs;
  // The width of the range is the roundtrip minus the handling: 60 - 40 = 20. A claimed difference
  // of 235 would disagree by 5, one within the range by 0.
  analysis.openFileUnattributedMs = most - least;
  analysis.timeOriginDisagreementMs = Math.max(0, least - claimed, claimed - most);

  if (openStart === undefined || editorReady === undefined || analysis.errors.length) return;
  // An editor ready at 400 in the renderer was ready between 610 and 630 in main.
  const [earliest, latest] = [editorReady + least, editorReady + most];
  if (editorReadyReceived !== undefined) {
    if (editorReadyReceived - earliest < -ROUNDING_MS) {
      analysis.errors.push("Метрика готовности получена main раньше допустимой готовности renderer.");
      return;
    }
    // The later the editor was ready, the shorter the delay, so `latest` gives the minimum. A
    // notification at 640 took 10 to 30 ms.
    analysis.readyNotificationDelay = bounds(editorReadyReceived - latest, editorReadyReceived - earliest);
  }
  if (latest >= openStart) analysis.openingToReady = bounds(earliest - openStart, latest - openStart);
}

function bounds(least: number, most: number): OpenMetricsAnalysis["openingToReady"] {
  return { minMs: Math.max(0, least), maxMs: Math.max(0, most) };
}

/**
 * A null duration counts as 0, so callers that need a complete sum must check for nulls first.
 */
function totalOf(stages: OpenMetricStage[]): number {
  return stages.reduce((sum, { durationMs }) => sum + (durationMs ?? 0), 0);
}
