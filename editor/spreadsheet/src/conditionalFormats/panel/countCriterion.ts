import { actionTable } from "@zorvy/editor-shared";

/** The names in the usage statistics for choices whose key doesn't match them. */
const NAMES: Readonly<Record<string, string>> = {
  greaterThan: "Criteria_more",
  greaterThanOrEqual: "Criteria_more_or_equal",
  lessThan: "Criteria_less",
  lessThanOrEqual: "Criteria_less_or_equal",
  equal: "Criteria_equal",
  notEqual: "Criteria_not_equal",
  between: "Criteria_between",
  notBetween: "Criteria_not_between",
  today: "Date_today",
  tomorrow: "Date_tomorrow",
  yesterday: "Date_yesterday",
  thisWeek: "Date_this_week",
  nextWeek: "Date_next_week",
  lastWeek: "Date_last_week",
  last7Days: "Date_last_7_days",
  thisMonth: "Date_this_month",
  nextMonth: "Date_next_month",
  lastMonth: "Date_last_month",
  containsText: "Text_contains",
  notContainsText: "Text_not_contains",
  beginsWith: "Text_begins_with",
  endsWith: "Text_ends_with",
};

/** Counts the user's choice of an operator, a period or a kind of text. */
export function countCriterion(choice: string): void {
  const use = { additionalTallyoValue: NAMES[choice] };
  actionTable.count("ConditionalFormattingSelectCriteria", "Sidebar", use);
}
