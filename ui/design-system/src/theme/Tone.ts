/** The kind of news that a notice brings. Each has its colours, and an icon of the same name. */
export type Tone = "info" | "success" | "warning" | "danger";
