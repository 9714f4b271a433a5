import { ComingRoom } from "../kit/coming-room.tsx";

export const CastMode = () => <ComingRoom name="Cast" line="Your actors will find their roles here." />;
