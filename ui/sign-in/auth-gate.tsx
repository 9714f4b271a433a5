import { App } from "../app.tsx";
import { useAuthStore } from "../stores/auth.ts";
import styles from "./sign-in.module.css";
import { SignInScreen } from "./sign-in-screen.tsx";

/** The studio is for who is signed in. */
export function AuthGate() {
  const isLoading = useAuthStore((state) => state.isLoading);
  const isSignedIn = useAuthStore((state) => state.session !== null);
  if (isSignedIn) return <App />;
  return isLoading ? <main className={styles.loading}>Loading…</main> : <SignInScreen />;
}
