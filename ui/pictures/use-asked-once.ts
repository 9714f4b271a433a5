import { useCallback, useRef, useState } from "react";
import { messageOf } from "../../common/result.ts";

/** What was asked so far: without `answer` and `error` it is on its way. */
export interface Asked<Answer> {
  answer?: Answer;
  error?: string;
}

/** Asks each question the first time it comes up, and keeps the answers as long as the component is shown. */
export function useAskedOnce<Question extends string | number, Answer>(
  ask: (question: Question) => Promise<Answer>,
) {
  const [answers, setAnswers] = useState<ReadonlyMap<Question, Asked<Answer>>>(new Map());
  const questions = useRef(new Set<Question>());
  const askOnce = useCallback(
    async (question: Question) => {
      if (questions.current.has(question)) return;
      questions.current.add(question);
      const asked = await ask(question).then(
        (answer) => ({ answer }),
        (error) => ({ error: messageOf(error) }),
      );
      setAnswers((before) => new Map(before).set(question, asked));
    },
    [ask],
  );
  return [answers, askOnce] as const;
}
