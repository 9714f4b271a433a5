export { WayToCome as ActorBuilder } from "../create/way-to-come.tsx";
