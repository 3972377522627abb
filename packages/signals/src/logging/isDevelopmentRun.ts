/** Whether developers run this: the tests, or a process started with a development environment. Built pages never are. */
export const isDevelopmentRun = ["test", "development"].includes(process.env.NODE_ENV ?? "");
