export { createMessages, type MessageProps } from "./createMessages.tsx";
