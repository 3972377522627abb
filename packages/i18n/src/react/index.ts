export { createMessages } from "./createMessages.tsx";
