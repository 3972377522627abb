/** Whether developers run this: tests, and processes started with a development environment. Built pages never are. */
export const isDevelopmentRun = ["test", "development"].includes(process.env.NODE_ENV ?? "");
