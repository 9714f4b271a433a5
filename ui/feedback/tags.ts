/** What a message may be about. */
export const feedbackTagLabels: Record<string, string> = {
  bug: "🐛 Bug",
  feature: "💡 Feature Request",
  praise: "🙌 This Is Great",
};
