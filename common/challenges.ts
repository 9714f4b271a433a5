import { challengeCatalog } from "./challenge-catalog.ts";

/** A small goal for newcomers. Its steps complete themselves when the user does the matching thing. */
export interface ChallengeRecord {
  /** Stored with the user's completed challenges. */
  id: string;
  challengeNumber: number;
  title: string;
  tagline: string;
  /** One to four stars. */
  difficulty: string;
  points: number;
  requiresInOrder: boolean;
  /** Shown before the user accepts the challenge. */
  acceptanceBody: string;
  steps: readonly ChallengeStep[];
}

export interface ChallengeStep {
  stepNumber: number;
  label: string;
  /** The window event that completes the step. */
  event: string;
  /** Whether what the event carries is what the step asks for. */
  condition(payload: Record<string, unknown>): boolean;
}

/** The challenges that the menu and the window offer so far. */
export const activeChallenges: readonly ChallengeRecord[] = challengeCatalog.filter(
  (challenge) => challenge.id === "challenge-first-film",
);
