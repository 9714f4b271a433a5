import fs from "node:fs";
import { parentPort, workerData } from "node:worker_threads";
import dictionary from "dictionary-en";
import nspell from "nspell";
import type { SpellingAnswer, SpellingTask } from "./spelling.ts";

const ownWords = workerData as string;
const speller = nspell(Buffer.from(dictionary.aff), Buffer.from(dictionary.dic));
if (fs.existsSync(ownWords)) speller.personal(fs.readFileSync(ownWords, "utf8"));

parentPort?.on("message", (task: SpellingTask) => {
  if ("add" in task) {
    speller.add(task.add);
    fs.appendFileSync(ownWords, `${task.add}\n`);
    return;
  }
  const answer: SpellingAnswer = { id: task.id, suggestions: suggestionsFor(task.check) };
  parentPort?.postMessage(answer);
});

function suggestionsFor(word: string): string[] | null {
  if (speller.correct(word)) return null;
  // Letters in the wrong order are the commonest slip.
  const letters = (text: string) => [...text.toLowerCase()].sort().join("");
  const isSwapped = (suggestion: string) => letters(suggestion) === letters(word);
  return speller.suggest(word).toSorted((a, b) => Number(isSwapped(b)) - Number(isSwapped(a)));
}
