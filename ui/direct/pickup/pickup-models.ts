/** What can film a pickup shot, the best first. Lengths are in seconds; the first one is chosen with the model. */
export const pickupModelTiers = [
  { key: "seedance-2.0", label: "Ultra", badge: "🌟", lengths: [5, 10, 15] },
  { key: "kling-o3-pro", label: "Premium", badge: "⭐", lengths: [5, 10, 15] },
  { key: "kling-2.6-pro", label: "Great", badge: "✨", lengths: [5, 10] },
  // Scenes are offered it as "Different".
  { key: "veo-3-fast", label: "Good", badge: "🎭", lengths: [8] },
  { key: "kling-2.5-turbo", label: "Silent", badge: "🔇", lengths: [5, 10] },
];
