import { Alert } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { sum } from "@zorvy/utils";
import { devtoolsLogger } from "../diagnostics/DevtoolsLogger.ts";
import { devtools } from "../host/DevtoolsHost.ts";
import "./DiagnosticsBanner.css";

/** Says over the page which plugins couldn't start, and what else of the tools has failed. */
export const DiagnosticsBanner = observer(() => {
  const { diagnostics } = devtoolsLogger;
  const plugins = devtools.plugins().flatMap(({ id }) => {
    const error = devtools.errorOf(id);
    return error ? [`${id}: ${error.message}`] : [];
  });
  const lines = [
    ...plugins,
    ...diagnostics.map(
      ({ code, stage, error, count }) =>
        `[error] ${code} (${stage}): ${error.message}${count > 1 ? ` (×${count})` : ""}`,
    ),
  ];
  if (!lines.length) return null;
  const count = plugins.length + sum(diagnostics.map((diagnostic) => diagnostic.count));
  const text = lines.join("; ");
  return (
    <div className="zrv-devtools-diagnostics" data-testid="DevtoolsDiagnosticsBanner">
      {/* One that was closed comes back when there is news. */}
      <Alert key={text} tone="danger" closable title={`Devtools: ${count} error(s)`} subtitle={text} />
    </div>
  );
});
