import { keepPagesTogether } from "@zorvy/desktop-shell/testing";

keepPagesTogether();
