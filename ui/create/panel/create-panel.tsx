import { ComingRoom } from "../../kit/coming-room.tsx";

/** `activeSection` is the section selected in the lookbook. */
export function CreatePanel(_: { activeSection: string | null }) {
  return <ComingRoom name="Create" line="Pictures for your film will be made here." />;
}
