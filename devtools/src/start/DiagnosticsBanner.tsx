import { Alert } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { sum } from "@zorvy/utils";
import { devtoolsLogger } from "../diagnostics/DevtoolsLogger.ts";
import { devtools } from "../host/DevtoolsHost.ts";
import "./DiagnosticsBanner.css";

/** Lists plugins that failed to start and other errors of the developer tools. */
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
      {/* The key makes a closed alert reappear when the text changes. */}
      <Alert key={text} tone="danger" closable title={`Devtools: ${count} error(s)`} subtitle={text} />
    </div>
  );
});
