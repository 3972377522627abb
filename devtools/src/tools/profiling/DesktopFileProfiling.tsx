/*
 * Presents the measurements of one file opening as facts, warnings, two timelines and a full list
 * of stages. The report comes from `useDiagnostics`, and all parts are drawn from that one object.
 * Main process stages are counted from the opening request, renderer stages from 0 on their own
 * scale, so positions on the two timelines can't be compared directly.
 */
import { Alert } from "@zorvy/design-system";
import type { OpenMetricsAnalysis, OpenMetricsReport } from "@zorvy/desktop-ipc/devtools";
import { observer } from "@zorvy/signals/react";
import { FactList } from "../../values/FactList.tsx";
import { useDiagnostics } from "../desktop/useDiagnostics.ts";
import { formatMs } from "./formatMs.ts";
import { ProfileTimeline } from "./ProfileTimeline.tsx";
import "./profiling.css";
import { ProcessBadge } from "./ProcessBadge.tsx";
import { StageRows } from "./StageRows.tsx";

const STATUSES: Readonly<Record<OpenMetricsReport["status"], string>> = {
  opening: "Файл открывается",
  ready: "Файл открыт",
  failed: "Файл не открылся",
  closed: "Окно закрыто до конца открытия",
};

/** Shows how long each stage took when the window's document was opened. */
export const DesktopFileProfiling = observer(() => {
  const { metrics: report, error } = useDiagnostics();
  // Until the first report, the panel shows the error if there is one, and otherwise that it is
  // connecting.
  if (!report) return <p>{error ?? "Подключение к main…"}</p>;
  const { status, stages, analysis } = report;
  // Missing page stages are reported only for a finished opening; with any other status the list
  // stays empty.
  const missing = status === "ready" ? analysis.missingRendererStages : [];
  return (
    <div className="zrv-devtools-profile">
      <h3>{STATUSES[status]}</h3>
      <FactList
        facts={{
          "От запроса до готовности": formatBounds(analysis.openingToReady),
          "Сообщение о готовности в пути": formatBounds(analysis.readyNotificationDelay),
          "Получение файла вне этапов": formatMs(analysis.openFileUnattributedMs),
          "Подготовка файла вне этапов": formatMs(analysis.filePreparationUnattributedMs),
        }}
      />
      {analysis.errors.map((text) => (
        <Alert key={text} tone="warning" subtitle={text} />
      ))}
      {missing.length > 0 && <Alert tone="info" subtitle={`Страница не измерила: ${missing.join(", ")}.`} />}
      <ProfileTimeline
        title="Главный процесс"
        subtitle="От запроса на открытие"
        process="main"
        stages={stages}
        origin={report.main.marks.openStart ?? 0}
      />
      <ProfileTimeline
        title="Страница"
        subtitle="От начала её загрузки"
        process="renderer"
        stages={stages}
        origin={0}
      />
      <ProfileStageList report={report} />
    </div>
  );
});

/**
 * Formats a duration known only as a range from `minMs` to `maxMs`; unknown bounds become a dash.
 */
function formatBounds(bounds: OpenMetricsAnalysis["openingToReady"]): string {
  if (!bounds) return formatMs(null);
  const [least, most] = [formatMs(bounds.minMs), formatMs(bounds.maxMs)];
  // The formatted texts are compared, not the numbers, so bounds that differ by less than the
  // display shows collapse: 12.2 and 12.4 both read "12 мс" and appear once, while 3.2 and 3.4
  // appear as a range.
  return least === most ? least : `${least} – ${most}`;
}

/** Lists all stages, including sums, which the timelines don't show. */
function ProfileStageList({ report: { stages, main } }: { report: OpenMetricsReport }) {
  // The list mixes processes, so the origin is chosen for each stage. It has to agree with the
  // origins given to the timelines above, or the same stage would show different times in the two
  // places.
  const originOf = ({ process }: (typeof stages)[number]) => (process === "main" ? (main.marks.openStart ?? 0) : 0);
  return (
    <section aria-label="Все этапы">
      <h3>Все этапы</h3>
      <StageRows stages={stages} originOf={originOf}>
        {({ process }) => <ProcessBadge process={process} />}
      </StageRows>
    </section>
  );
}
