/** What the rooms of the studio tell each other without knowing each other. The challenges count many of them. */
export interface WindowEvents {
  /**
   * The key is the event's name, its type the detail that goes with it. Those with undefined are
   * fired by name alone.
   */
  tab_changed: { tab: string };
  left_panel_opened: undefined;
  production_style_set: { styleValue: string | null };
  "open-my-renders": undefined;

  screenplay_element_added: { type: string };
  script_written_via_ad: undefined;
  ad_opened: undefined;
  ad_message_sent: { messageLength: number };

  character_created_in_panel: { hasName: boolean };
  actor_assigned_to_role: { characterName: string; actorId: string };
  actor_saved_to_library: { fromCreateTab: boolean };

  "renders-bin-updated": undefined;
  image_render_complete: { model: string };
  render_dragged_to_character_slot: { characterId: string };
  reference_image_dragged_to_lookbook: undefined;
  location_dragged_to_scene: undefined;

  scene_dragged_to_monitor: undefined;
  /**
   * Complete doesn't mean it worked: a listener has to look at success.
   */
  video_render_complete: { success: boolean; hasProductionStyle: boolean };
  pickup_shot_opened: undefined;
  pickup_length_model_set: undefined;
  pickup_prompt_entered: { promptLength: number };
  pickup_reference_uploaded: { source: "extracted_still" | "file_upload" };
  pickup_render_complete: { success: boolean; hasProductionStyle: boolean };

  take_previewed_in_edit: undefined;
  still_frame_extracted: { source: "direct_tab" | "edit_tab"; path: string };
  "capture-saved": undefined;

  "challenge:step_complete": { challengeId: string; stepNumber: number; totalSteps: number };
  "challenge:complete": { challengeId: string; challengeNumber: number; title: string; points: number };
}

/**
 * The rest parameter makes the detail compulsory just where the event has one: "ad_opened" takes
 * no second argument, and "tab_changed" doesn't compile without it.
 */
export function fireWindowEvent<Name extends keyof WindowEvents>(
  name: Name,
  ...[detail]: undefined extends WindowEvents[Name] ? [] : [detail: WindowEvents[Name]]
): void {
  // Listeners run before this returns. Where there is no window, nothing happens. An event without
  // detail reaches them with null, the default of CustomEvent.
  globalThis.window?.dispatchEvent(new CustomEvent(name, { detail }));
}

/** Listens until the answer is called. */
export function onWindowEvent<Name extends keyof WindowEvents>(
  name: Name,
  listener: (detail: WindowEvents[Name]) => void,
): () => void {
  // Removing needs the very function that was added, so both use this one. A listener added twice
  // is called twice, and each answer ends only its own.
  const hear = (event: Event) => listener((event as CustomEvent<WindowEvents[Name]>).detail);
  globalThis.window?.addEventListener(name, hear);
  return () => globalThis.window?.removeEventListener(name, hear);
}
