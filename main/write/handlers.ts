import type { WriteForMeRequest } from "../../bridge/contracts/write.ts";
import { messageOf } from "../../common/result.ts";
import { handlers } from "../handlers.ts";
import type { Studio } from "../studio.ts";
import { WriteForMeParseError } from "./screenplay-lines.ts";
import { writeForMe } from "./write-for-me.ts";

/** The services behind the script page. */
export function writeHandlers(studio: Studio) {
  return handlers({
    async "screenplay:write-for-me"(request) {
      try {
        const { accessToken, ...order } = shaped(request);
        const { lines, model, usage } = await writeForMe(studio, order, accessToken);
        const mode = order.precedingScript ? "continue" : "fresh";
        const tokens = usage ? `${usage.inputTokens}in/${usage.outputTokens}out` : "n/a";
        console.log(`[write-for-me] ok model=${model} lines=${lines.length} mode=${mode} tokens=${tokens}`);
        return { success: true, lines, model };
      } catch (error) {
        const message = messageOf(error) || "Generation failed";
        console.error("[write-for-me] failed:", message);
        const isNoScript = error instanceof WriteForMeParseError;
        return { success: false, error: isNoScript ? `${message}. ${noScript}` : message };
      }
    },
  });
}

const noScript = "What the writer sent was no script: try again, perhaps in other words.";

/** A field that is not what it should be counts as absent. */
function shaped(request: WriteForMeRequest | undefined): WriteForMeRequest {
  const { idea, precedingScript, targetSeconds, format, visualStyle, directingStyle, accessToken } =
    request ?? {};
  return {
    idea: text(idea),
    precedingScript: text(precedingScript),
    targetSeconds: Number.isFinite(targetSeconds) ? targetSeconds : undefined,
    format: format === "animation" ? "animation" : "live-action",
    visualStyle: text(visualStyle),
    directingStyle: text(directingStyle),
    accessToken: text(accessToken),
  };
}

function text(value: unknown): string | undefined {
  return typeof value === "string" ? value : undefined;
}
