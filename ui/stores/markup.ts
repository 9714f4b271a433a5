import { type MarkupConfig, markupDefaults } from "../../common/prices.ts";
import { bridge } from "../bridge.ts";
import { createStore } from "./create-store.ts";

/** What is added to the services' prices. The main process reckons with the same, so that a price that was seen here is
 *  the one that is asked about and written down. */
export const useMarkup = createStore<MarkupConfig>(() => markupDefaults);

export async function askForMarkup(): Promise<void> {
  const answer = await bridge()
    ?.adminGetMarkupConfig()
    .catch((error) => console.error("[markup]", error));
  if (answer?.success) useMarkup.setState(answer.config);
}
