import type { ProjectAddress } from "../../common/project.ts";

/** One request channel: what its argument and its reply are. */
export interface Contract<Takes = void, Gives = unknown> {
  takes: Takes;
  gives: Gives;
}

/** A request that writes into the open film. A second argument says which film the window means; the main
 *  process refuses when another one is open. */
export interface FilmContract<Takes = void, Gives = unknown> extends Contract<Takes, Gives> {
  about: ProjectAddress;
}
