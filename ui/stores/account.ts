import { messageOf } from "../../common/result.ts";
import { backendClient } from "../backend.ts";
import { remembered } from "../kit/remembered.ts";
import { useAuthStore } from "./auth.ts";
import { createStore } from "./create-store.ts";

/** How the user is called in the studio, and the friends they invited. Remembered on this computer. */
export interface AccountStore {
  userName: string;
  userEmail: string;
  invites: InviteRecord[];
  inviteSending: boolean;
  inviteError: string | null;

  setUserProfile(name: string, email: string): void;
  /** There are two places, and nobody is invited twice. */
  sendInvite(email: string): Promise<void>;
  /** Frees the place; the backend hears nothing of it. */
  cancelInvite(id: string): void;
}

export interface InviteRecord {
  /** The invite's token. */
  id: string;
  /** The user's id. Others who use this computer neither see the invite nor have a place less. */
  invitedBy: string | undefined;
  email: string;
  status: "sent";
  sentAt: string;
}

export const mostInvites = 2;

type KeptAccount = Pick<AccountStore, "userName" | "userEmail" | "invites">;

const keptAccount = remembered<{ state: KeptAccount; version: number }>("quillo-kestrane-credits", {
  state: { userName: "Filmmaker", userEmail: "", invites: [] },
  version: 2,
});

export const useAccountStore = createStore<AccountStore>((set, get) => ({
  ...keptAccount.read().state,
  inviteSending: false,
  inviteError: null,

  setUserProfile: (userName, userEmail) => set({ userName, userEmail }),

  async sendInvite(email) {
    const { invites, userEmail } = get();
    const invitedBy = useAuthStore.getState().user?.id;
    const own = invitesOf(invitedBy, invites);
    if (own.length >= mostInvites || own.some((invite) => invite.email === email)) return;
    set({ inviteSending: true, inviteError: null });
    try {
      const id = await invite(email, userEmail);
      const sent: InviteRecord = { id, invitedBy, email, status: "sent", sentAt: new Date().toISOString() };
      set({ invites: [...get().invites, sent] });
    } catch (error) {
      console.error("[invite] sendInvite failed:", messageOf(error));
      set({ inviteError: messageOf(error) || "Failed to send invite" });
    } finally {
      set({ inviteSending: false });
    }
  },
  cancelInvite: (id) => set({ invites: get().invites.filter((invite) => invite.id !== id) }),
}));

useAccountStore.subscribe(({ userName, userEmail, invites }) =>
  keptAccount.write({ state: { userName, userEmail, invites }, version: 2 }),
);

export function invitesOf(userId: string | undefined, invites: InviteRecord[]): InviteRecord[] {
  return invites.filter(({ invitedBy }) => invitedBy === userId);
}

/** Notes the invite, mails it and counts it. Answers its token. */
async function invite(email: string, userEmail: string): Promise<string> {
  const { user, profile } = useAuthStore.getState();
  const token = newInviteToken();
  const noted = await backendClient
    .from("beta_invites")
    .insert({ email, invited_by: user?.id ?? null, token, status: "pending" });
  // Without an answer there is only the browser's own word for it.
  if (noted.error) throw new Error(noted.status ? noted.error.message : "");

  const mailed = await backendClient.functions.invoke("send-invite", {
    body: {
      type: "invitation",
      to: email,
      name: email.split("@")[0],
      inviteToken: token,
      inviterName: profile?.email || userEmail || "a fellow filmmaker",
    },
  });
  if (mailed.error) throw new Error(await saidBy(mailed.error));

  if (user) {
    const counted = await backendClient.rpc("decrement_invites_remaining", { uid: user.id });
    if (counted.error) console.warn("[invite] decrement rpc:", counted.error.message);
  }
  return token;
}

/** A function that refuses says why in its answer; the error itself only tells that it refused. Empty when there was
 *  no answer. */
async function saidBy({ message, context }: { message: string; context?: unknown }): Promise<string> {
  if (!(context instanceof Response)) return "";
  const answer = await context.text();
  try {
    const { message: said, error } = JSON.parse(answer);
    return said ?? error ?? message;
  } catch {
    return answer || message;
  }
}

function newInviteToken(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}
