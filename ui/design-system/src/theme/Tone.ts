/** The kind of a notice. Each has its own colours and an icon with the same name. */
export type Tone = "info" | "success" | "warning" | "danger";
