/** The components of the frame. They import the design system, and are loaded after the first page has been painted. */
import "./parts.css";

export { Header } from "./Header.tsx";
export { Layers } from "./Layers.tsx";
export { MainToolbar } from "./MainToolbar.tsx";
export { LeftPane, Sidebar } from "./SidePanes.tsx";
export { StatusBar } from "./StatusBar.tsx";
export { Toasts } from "./Toasts.tsx";
