import "../bridge/publish.ts";
import "./kit/start.ts";
import { createRoot } from "react-dom/client";
import { startChrome } from "./chrome/start.tsx";
import { AuthGate } from "./sign-in/auth-gate.tsx";
import { startSignIn } from "./sign-in/start.ts";
import { askForMarkup } from "./stores/markup.ts";

if (window.desktopChrome) startChrome(window.desktopChrome);
startSignIn();
void askForMarkup();

createRoot(document.getElementById("root") as HTMLElement).render(<AuthGate />);
