import type { Answer, Call } from "../service.ts";
import type { Account } from "./accounts.ts";
import { refuse } from "./rest.ts";
import { type Row, readRows, writeRows } from "./tables.ts";

/** The remote procedures. Each one changes the caller's own profile and nobody else's. */
export function callProcedure(folder: string, call: Call, account: Account | null): Answer {
  const name = call.path.replace("/rest/v1/rpc/", "");
  const sent = call.json() as Row;
  switch (name) {
    case "decrement_invites_remaining":
      return changeProfile(folder, account, sent.uid, (profile) => ({
        invites_remaining: Math.max(0, Number(profile.invites_remaining) - 1),
      }));
    case "increment_zrt_balance":
      if (!Number.isInteger(sent.p_amount))
        return refuse(400, "22P02", "invalid input syntax for type integer");
      return changeProfile(folder, account, sent.p_user_id, (profile) => ({
        zrt_balance: Number(profile.zrt_balance) + Number(sent.p_amount),
      }));
    default:
      return refuse(404, "PGRST202", `Could not find the function public.${name} in the schema cache`);
  }
}

function changeProfile(
  folder: string,
  account: Account | null,
  id: unknown,
  change: (profile: Row) => Row,
): Answer {
  if (!account) return refuse(401, "42501", "permission denied");
  if (id !== account.id) return refuse(403, "42501", "permission denied");
  const profiles = readRows(folder, "profiles");
  writeRows(
    folder,
    "profiles",
    profiles.map((profile) => (profile.id === id ? { ...profile, ...change(profile) } : profile)),
  );
  return { status: 204 };
}
