import "../kit/start.ts";
import "./showcase.css";
import { createRoot } from "react-dom/client";
import { Choosing } from "./choosing.tsx";
import { Controls } from "./controls.tsx";
import { Media } from "./media.tsx";
import { Pictures } from "./pictures.tsx";
import { Sounds } from "./sounds.tsx";
import { Surroundings } from "./surroundings.tsx";
import { Working } from "./working.tsx";

const families = { Controls, Choosing, Media, Pictures, Sounds, Working, Surroundings };

/** Every building block in all its states, for those who build screens with them: `npm run dev`, then
 *  http://127.0.0.1:5173/showcase/showcase.html. It is no part of the studio. With "?only=Controls,Pictures" these are
 *  there at once. */
const only = new URLSearchParams(location.search).get("only")?.split(",");
createRoot(document.getElementById("root")!).render(
  <main className="showcase">
    {Object.entries(families).map(
      ([name, Family]) => (only?.includes(name) ?? true) && <Family key={name} />,
    )}
  </main>,
);
