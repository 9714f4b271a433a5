import { useEffect, useState } from "react";
import { onStudioEvent } from "../bridge.ts";
import { Notice } from "../kit/toast.tsx";

/** Says what everything waits for that was asked for. */
export function OutOfReach() {
  const [isNews, setNews] = useState(false);
  useEffect(() => onStudioEvent("services:out-of-reach", () => setNews(true)), []);
  if (!isNews) return null;
  return (
    <Notice
      text="The AI services can't be reached. Check your internet connection: the studio keeps trying."
      ms={8000}
      onGone={() => setNews(false)}
    />
  );
}
