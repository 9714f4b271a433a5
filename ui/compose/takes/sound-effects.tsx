/*
 * Lists the sound effects of the compose store, narrowed by a filter on their descriptions, each
 * to be played, dragged or removed. An effect stands in the list before its sound exists: until it
 * has an audioPath it shows a spinner, can't be dragged or played and has no Remove button. The
 * rows share one player, and stopSoundEffects lets the panel around them silence it.
 */
import { useState } from "react";
import { Button } from "../../kit/button.tsx";
import { startDrag } from "../../kit/drag.ts";
import { Icon } from "../../kit/icon.tsx";
import { EmptyState } from "../../kit/panel.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { TextField } from "../../kit/text-field.tsx";
import { createSoundPlayer, usePlaying } from "../../sound/player.ts";
import { VoiceButton } from "../../sound/voice-button.tsx";
import { useComposeStore } from "../../stores/compose.ts";
import { toggleSound } from "./play-sound.ts";
import styles from "./takes.module.css";

/**
 * Kept outside the component, so it outlives a change of tab: an effect plays on while the other
 * list is shown, and its row shows it as playing on return.
 */
const player = createSoundPlayer();
export const stopSoundEffects = player.stop;

/** The sounds that were made for the film. */
export function SoundEffects() {
  // Without a selector, any change in the compose store redraws the list, so a finished sound
  // appears at once.
  const { sfxTakes, removeSfxTake } = useComposeStore();
  const [filter, setFilter] = useState("");
  const playing = usePlaying(player);
  // This return must stay below the hooks, which React needs in the same order at each drawing. It
  // asks for the whole list, so a filter that matches nothing leaves the field in place to be
  // changed.
  if (sfxTakes.length === 0) {
    return <EmptyState title="No sound effects yet" text="Switch to the SFX tab and generate one" />;
  }
  // Spaces at the ends and capitals don't count: " Door " finds "Car door slam". An empty filter
  // is contained in every description and so shows all.
  const wanted = filter.trim().toLowerCase();
  return (
    <>
      <TextField
        aria-label="Filter by description"
        placeholder="Filter by description..."
        value={filter}
        onChange={setFilter}
      />
      {sfxTakes
        .filter(({ description }) => description.toLowerCase().includes(wanted))
        .map(({ id, description, duration, looping, audioPath }) => (
          <article
            key={id}
            className={styles.effect}
            draggable={Boolean(audioPath)}
            onDragStart={(event) =>
              startDrag(event, {
                clips: [{ type: "sfx_take", id, name: description.slice(0, 40), duration }],
              })
            }
          >
            <VoiceButton
              label={description}
              isPlaying={playing === id}
              disabled={!audioPath}
              onPress={() => void toggleSound(player, id, audioPath!)}
            />
            <div>
              <b title={description}>{description}</b>
              {audioPath ? (
                <small>
                  {duration}s {looping && <em>LOOP</em>}
                </small>
              ) : (
                <small className={styles.making}>
                  <Spinner size={12} /> Creating sound effect…
                </small>
              )}
            </div>
            {audioPath && (
              <span className={styles.tools}>
                <Button
                  size="small"
                  tone="quiet"
                  onClick={() => {
                    // Stopped first, since a removed effect would play on with no row left to stop
                    // it.
                    if (playing === id) player.stop();
                    removeSfxTake(id);
                  }}
                >
                  Remove
                </Button>
                <span className={styles.lands} data-tip="Drag onto A2 (SFX track)">
                  <Icon name="drag" size={12} /> A2
                </span>
              </span>
            )}
          </article>
        ))}
    </>
  );
}
