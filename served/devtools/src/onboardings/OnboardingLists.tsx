/*
 * Shows a table for each group of onboardings that has any, with a row for each flag. A group's
 * key is also the name of the setting that records when its flags were shown. The buttons keep no
 * state in the component: they write a changed record with `storeSetting`, and the rows are drawn
 * from what `readStoredSetting` returns.
 */
import { Badge, Button, IconButton, Tooltip } from "@zorvy/design-system";
import { areOnboardingsOff } from "@zorvy/devtools/plugins";
import { type OnboardingFlagConfig, onboardingsService, readStoredSetting, storeSetting } from "@zorvy/services-menu";
import { observer } from "@zorvy/signals/react";
import { isPlainObject } from "@zorvy/utils";
import "./OnboardingLists.css";

/**
 * Maps a flag to the time when it was shown, in milliseconds. A flag without an entry counts as
 * not shown.
 */
type Shown = Readonly<Record<string, { shownDate: number }>>;

const COLUMNS = ["Flag", "Dependent", "Enabled", "Priority", "End Date", "Show Period", "Shown Date", "Actions"];
/**
 * Columns without an entry here pass `undefined` as the content of their tooltip.
 */
const EXPLANATIONS: Readonly<Record<string, string>> = {
  Dependent:
    "Independent onboardings can be shown with others in one session. For example, you can see 'New' markers and the AI onboarding modal in one session.",
  Enabled: "Whether the onboarding is enabled and can be shown generally",
};
const OUTDATED = "Онбординг больше не показывается, так как дата завершения прошла. Запланируйте его удаление из кода.";

/** Lists the conditions of each onboarding and when it was shown, with buttons to show it again. */
export const OnboardingLists = observer(() => (
  <>
    {onboardingsService.onboardings.map(([key, configs], index) => {
      // The first group gets the common title by its position, whatever its key is.
      const title = index ? `Service Onboardings (${key})` : "Common Onboardings";
      return configs.length > 0 && <OnboardingList key={key} title={title} setting={key} configs={configs} />;
    })}
  </>
));

interface OnboardingListProps {
  title: string;
  /** The user's setting that stores which onboardings were shown. */
  setting: string;
  configs: readonly OnboardingFlagConfig[];
}

const OnboardingList = observer(({ title, setting, configs }: OnboardingListProps) => {
  const stored = readStoredSetting(setting);
  // A setting that isn't a plain object, such as one that was never stored, counts as an empty
  // record. The cast doesn't check the entries inside.
  const shown = (isPlainObject(stored) ? stored : {}) as Shown;
  // Without a date, the flag is removed. With flags "a" and "b" stored, `remember("a")` stores
  // only "b".
  const remember = (flag: string, shownDate?: number) => {
    // The setting is stored as a whole, so the other flags have to be copied into the new record.
    const { [flag]: _, ...others } = shown;
    void storeSetting(setting, shownDate === undefined ? others : { ...others, [flag]: { shownDate } });
  };
  return (
    <section className="zrv-devtools-onboardings">
      <header>
        <h3>{title}</h3>
        <Tooltip content="Reset all shown onboardings">
          <Button isDisabled={!configs.some(({ flag }) => shown[flag])} onClick={() => void storeSetting(setting, {})}>
            Reset All
          </Button>
        </Tooltip>
      </header>
      <table>
        <thead>
          <tr>
            {COLUMNS.map((column) => (
              <Tooltip key={column} content={EXPLANATIONS[column]}>
                <th>{column}</th>
              </Tooltip>
            ))}
          </tr>
        </thead>
        <tbody>
          {configs
            .toSorted((first, second) => +hasExpired(first) - +hasExpired(second))
            .map((config) => {
              const { flag, independent, priority, endDate, showPeriod } = config;
              // A missing entry gives `undefined`, which decides between the buttons for marking
              // and resetting.
              const shownDate = shown[flag]?.shownDate;
              return (
                <tr key={flag} data-shown={shownDate !== undefined} data-expired={hasExpired(config)}>
                  <td>
                    {flag}{" "}
                    {hasExpired(config) && (
                      <Tooltip content={OUTDATED}>
                        <Badge>outdated</Badge>
                      </Tooltip>
                    )}
                  </td>
                  <td>{independent ? "Independent" : "Dependent"}</td>
                  <td>{!areOnboardingsOff() && config.enabled() ? "✓" : "✗"}</td>
                  <td>{priority ?? "-"}</td>
                  <td>{Number.isFinite(endDate) ? formatDate(endDate) : "-"}</td>
                  <td>{showPeriod ?? "-"}</td>
                  <td>{shownDate ? formatDate(shownDate) : "-"}</td>
                  <td>
                    {shownDate === undefined ? (
                      <IconButton icon="hide" label="Mark as shown" onClick={() => remember(flag, Date.now())} />
                    ) : (
                      <IconButton icon="undo" label="Reset this flag" onClick={() => remember(flag)} />
                    )}
                    <IconButton
                      icon="clock"
                      label="Set shown date to yesterday 00:00"
                      onClick={() => remember(flag, dayBefore(shownDate ?? Date.now()))}
                    />
                  </td>
                </tr>
              );
            })}
        </tbody>
      </table>
    </section>
  );
});

/**
 * An infinite end date is never in the past, so such an onboarding doesn't expire. The result is
 * also the sort key: `+true` is 1, so expired rows come last, and the others keep their order.
 */
const hasExpired = ({ endDate }: OnboardingFlagConfig) => endDate < Date.now();

/** Formats a time as "24/12/2026 09:05:30". */
function formatDate(time: number): string {
  // The "en-GB" locale puts a comma between date and time, which is removed here. The time is in
  // the local time zone.
  return new Date(time).toLocaleString("en-GB").replace(",", "");
}

/**
 * Returns the local midnight that starts the day before `time`: 10 March 15:00 becomes 9 March
 * 00:00.
 */
function dayBefore(time: number): number {
  const date = new Date(time);
  // The constructor accepts day 0 as the last day of the previous month, so 1 March leads to the
  // end of February. Subtracting 24 hours would keep the time of day and could miss when the
  // clocks change.
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() - 1).getTime();
}
