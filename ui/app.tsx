import { Button } from "./kit/button.tsx";
import { signOut } from "./sign-in/session.ts";
import { useProjectStore } from "./stores/project.ts";

/** The frame of the studio. */
export function App() {
  const mode = useProjectStore((state) => state.appMode);
  return (
    <header
      style={{
        display: "flex",
        alignItems: "center",
        justifyContent: "space-between",
        height: 56,
        padding: "0 16px 0 72px",
        background: "var(--well)",
        borderBottom: "1px solid var(--line)",
      }}
    >
      <b>{mode === "render" ? "CREATE" : mode.toUpperCase()}</b>
      <Button tone="quiet" onClick={signOut}>
        Sign Out
      </Button>
    </header>
  );
}
