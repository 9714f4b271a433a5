/*
 * Fills the account popover with the profile, the invites and a list of actions. Profile and
 * invites read and write the account store directly, while the actions reach the rest of the
 * studio through window events, stores and the bridge. Nothing here is saved until a form is
 * submitted. Whether the admin entry shows depends on a lookup that runs each time the menu is
 * mounted, so it can appear a moment after the others.
 */
import { type FormEvent, useEffect, useState } from "react";
import { backendClient } from "../backend.ts";
import { bridge } from "../bridge.ts";
import { mayGoOn } from "../film/film-commands.ts";
import { keepWork } from "../film/save-film.ts";
import { confirmWithUser } from "../kit/ask.tsx";
import { Button, IconButton } from "../kit/button.tsx";
import { Icon, type IconName } from "../kit/icon.tsx";
import { TextField } from "../kit/text-field.tsx";
import { signOut } from "../sign-in/session.ts";
import { invitesOf, mostInvites, useAccountStore } from "../stores/account.ts";
import { useAuthStore } from "../stores/auth.ts";
import { useProjectStore } from "../stores/project.ts";
import { fireWindowEvent } from "../window-events.ts";
import styles from "./account.module.css";
import { UserBadge } from "./user-badge.tsx";

export function AccountMenu({ onClose }: { onClose: () => void }) {
  const isAdmin = useIsAdmin();

  // An entry without onChoose is drawn as a disabled button. The labels serve as React keys too,
  // so they must differ from one another.
  const entries: { icon: IconName; label: string; onChoose?: () => void }[] = [
    { icon: "film", label: "My Renders", onChoose: () => fireWindowEvent("open-my-renders") },
    ...(isAdmin ? [{ icon: "gear", label: "Admin Dashboard", onChoose: openAdminPage } as const] : []),
    { icon: "mail", label: "Feedback", onChoose: () => useProjectStore.getState().setAppMode("feedback") },
    { icon: "question", label: "Contact Support" },
    { icon: "arrow-right", label: "Sign Out", onChoose: leave },
  ];
  return (
    <>
      <Profile />
      <Invites />
      <nav className={styles.part}>
        {entries.map(({ icon, label, onChoose }) => (
          <button
            key={label}
            type="button"
            className={styles.entry}
            disabled={!onChoose}
            onClick={() => {
              // Closing comes first and may take this menu off the screen. The actions don't mind,
              // because they work through stores, events and the bridge and hold no state of this
              // component.
              onClose();
              onChoose?.();
            }}
          >
            <Icon name={icon} />
            {label}
          </button>
        ))}
      </nav>
    </>
  );
}

/** What they are called here; the backend keeps the name it has. */
function Profile() {
  const { userName, userEmail, setUserProfile } = useAccountStore();
  // Undefined means the profile is only shown. Clicking it copies name and e-mail into a draft,
  // which turns the button into a form; the store keeps the old values until save.
  const [edited, setEdited] = useState<{ name: string; email: string }>();

  function save(event: FormEvent): void {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // A name of nothing but blanks becomes "Filmmaker", so there is always one to show. The e-mail
    // may stay empty.
    if (edited) setUserProfile(edited.name.trim() || "Filmmaker", edited.email.trim());
    setEdited(undefined);
  }

  if (!edited) {
    return (
      <button
        type="button"
        className={styles.profile}
        data-tip="Change name and e-mail"
        onClick={() => setEdited({ name: userName, email: userEmail })}
      >
        <UserBadge />
        <span className={styles.words}>
          <b>{userName}</b>
          <small>{userEmail || "tap to add email"}</small>
        </span>
      </button>
    );
  }
  return (
    <form className={styles.part} onSubmit={save}>
      <TextField
        aria-label="Name"
        placeholder="Your name"
        autoFocus
        value={edited.name}
        onChange={(name) => setEdited({ ...edited, name })}
      />
      <TextField
        aria-label="E-mail"
        placeholder="you@example.com"
        value={edited.email}
        onChange={(email) => setEdited({ ...edited, email })}
      />
      <Button type="submit" tone="gold">
        Save
      </Button>
    </form>
  );
}

/**
 * The count, the empty slots and the form all follow from the number of invites. With three of
 * five places used, say, two slots would be drawn and the form would stay; once the last is taken,
 * the form goes.
 */
function Invites() {
  const userId = useAuthStore((state) => state.user?.id);
  const { invites: all, inviteSending, inviteError, sendInvite, cancelInvite } = useAccountStore();
  const invites = invitesOf(userId, all);
  const [email, setEmail] = useState("");

  async function send(event: FormEvent): Promise<void> {
    event.preventDefault();
    const address = email.trim();
    if (!address.includes("@")) return;
    // Emptied before the request is sent. If the store holds an error afterwards, the address
    // comes back, but only into a field that is still empty.
    setEmail("");
    await sendInvite(address);
    // It need not be typed again.
    if (useAccountStore.getState().inviteError) setEmail((typed) => typed || address);
  }

  return (
    <section className={styles.part}>
      <h3 className={styles.heading}>
        Invite Friends <span className={styles.count}>{`(${invites.length}/${mostInvites} used)`}</span>
      </h3>
      {invites.map((invite) => (
        <div key={invite.id} className={styles.invite}>
          <span className={styles.address}>{invite.email}</span>
          <small
            className={styles.status}
          >{`${invite.status[0]?.toUpperCase()}${invite.status.slice(1)}`}</small>
          <IconButton
            icon="close"
            size="small"
            label="Cancel invite"
            onClick={() => cancelInvite(invite.id)}
          />
        </div>
      ))}
      {Array.from({ length: mostInvites - invites.length }, (_, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: one free place is like the other.
        <div key={place} className={styles.free}>
          — empty slot
        </div>
      ))}
      {invites.length < mostInvites && (
        <form className={styles.send} onSubmit={send}>
          <TextField
            aria-label="Friend’s e-mail"
            placeholder="friend@example.com"
            value={email}
            onChange={(email) => {
              setEmail(email);
              // The error was about the address sent before, so the first change to the field
              // clears it.
              useAccountStore.setState({ inviteError: null });
            }}
            disabled={inviteSending}
            error={inviteError ?? undefined}
          />
          <Button type="submit" data-tip="Send invite" disabled={inviteSending || !email.includes("@")}>
            {inviteSending ? "…" : "Send"}
          </Button>
        </form>
      )}
    </section>
  );
}

/** Goes by the address they signed in with, not by one that can be typed in here. */
function useIsAdmin(): boolean {
  const email = useAuthStore((state) => state.user?.email);
  const [isAdmin, setAdmin] = useState(false);
  useEffect(() => {
    // Nobody counts as an admin until the answer for the present address is in, not even when the
    // user before them was one.
    setAdmin(false);
    if (!email) return;
    let isCurrent = true;
    const lookUp = backendClient.from("admin_emails").select("id").eq("email", email.toLowerCase()).limit(1);
    // An answer that comes after the address has changed or the menu has closed is dropped, or it
    // would be taken for the new user's. No rows, or no data, means no.
    void lookUp.then(({ data }) => isCurrent && setAdmin(Boolean(data?.length)));
    return () => {
      isCurrent = false;
    };
  }, [email]);
  return isAdmin;
}

function openAdminPage(): void {
  void bridge()?.openUrl(`${window.studioSettings?.SITE_URL}/admin.html`);
}

/**
 * Signing out has to pass two gates in this order: a scene still being filmed, then whatever
 * mayGoOn requires for the open film. A no at either leaves the user signed in.
 */
async function leave(): Promise<void> {
  const run = await bridge()?.getPipelineState();
  // Nobody else could order the rest of it.
  const question =
    "A scene is still being filmed. If you sign out now, the rest of it may never be filmed. What has been filmed is kept.";
  // The question is asked only during a run. Without a bridge there is no state to read, and this
  // gate is passed.
  if (run?.isRunning && !(await confirmWithUser(question, "Sign Out Anyway"))) return;
  if (await mayGoOn("Leave", keepWork)) signOut();
}
