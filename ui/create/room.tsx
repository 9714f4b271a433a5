import { ComingRoom } from "../kit/coming-room.tsx";

export const CreateTab = () => <ComingRoom name="Create" line="Pictures for your film will be made here." />;
