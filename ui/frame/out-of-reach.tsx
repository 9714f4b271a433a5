import { useEffect, useState } from "react";
import { onStudioEvent } from "../bridge.ts";
import { Notice } from "../kit/toast.tsx";

/** Says what everything waits for that was asked for. Not each time: something that was ordered yesterday may be tried for
 *  hours. */
export function OutOfReach() {
  const [isNews, setNews] = useState(false);
  useEffect(() => {
    let toldAt = 0;
    return onStudioEvent("services:out-of-reach", () => {
      if (Date.now() - toldAt < 60_000) return;
      toldAt = Date.now();
      setNews(true);
    });
  }, []);
  if (!isNews) return null;
  return (
    <Notice
      text="The AI services can't be reached. Check your internet connection: the studio keeps trying."
      ms={8000}
      onGone={() => setNews(false)}
    />
  );
}
