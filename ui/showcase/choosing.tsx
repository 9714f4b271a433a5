/*
 * Shows the kit's controls for choosing side by side: choices in their several looks, ratings and
 * icons, folding sections and popovers. The values live in the state of one component and are
 * passed down with their setters, so every control here that is given a setter really responds.
 * Nothing is saved, and the state is gone with the component. Long names, disabled entries and
 * missing pictures stand among the ordinary ones, so that a change to a control can be judged on
 * its hard cases too.
 */
import { useState } from "react";
import type { TakeRating } from "../../common/takes.ts";
import { Button, IconButton } from "../kit/button.tsx";
import { Choices } from "../kit/choices.tsx";
import { faceOf, Icon, type IconName } from "../kit/icon.tsx";
import { Picture } from "../kit/picture.tsx";
import { PopoverButton } from "../kit/popover.tsx";
import { Rating, ratingWords } from "../kit/rating.tsx";
import { Section } from "../kit/section.tsx";
import { Slider } from "../kit/slider.tsx";
import { TextField } from "../kit/text-field.tsx";
import { longName, Shown, sunset } from "./shown.tsx";

/**
 * Object.keys gives plain strings, hence the cast. Taken from the words themselves, the list
 * follows when a rating is added there, and both rows of ratings below grow with it.
 */
const ratings = Object.keys(ratingWords) as TakeRating[];
/**
 * Each name becomes a button that also has the name as its label and its key, so a name may stand
 * here once only. The type makes a misspelt icon fail when types are checked.
 */
const newIcons: IconName[] = [
  "select",
  "blade",
  "trim",
  "magnet",
  "share",
  "reverse",
  "frame-back",
  "play",
  "frame-on",
  "forward",
  "dissolve",
  "drag",
];

/**
 * The three blocks are independent of each other, apart from the state declared here. A new
 * example needs a state of its own unless it is meant to move together with another.
 */
export function Choosing() {
  // Shared by the filter, the quality and the engine, so a click in one moves the others. "all" is
  // an id in all three, and "long" in quality and engine. After a click on "Done" the value is
  // "done", which neither of the other two has, so they show how the control looks when its value
  // matches no choice.
  const [filter, setFilter] = useState("all");
  // Starts undefined, so the tiles are first seen with nothing chosen.
  const [look, setLook] = useState<string>();
  // Holds the id of a frame, a string such as "2.39:1". The proportions are given separately as a
  // pair of numbers, here 2.39 and 1, so id, text and pair have to be changed together.
  const [frame, setFrame] = useState("2.39:1");
  // One value for the two numbered steps, which is why at most one of them is open: opening the
  // location replaces "cast" with "location", and the cast folds. The sections further down are
  // given neither isOpen nor onToggle and so are not tied to this value.
  const [step, setStep] = useState("cast");
  // The slider shows what stands here and reports each move through the setter; without the setter
  // it would not follow the hand.
  const [volume, setVolume] = useState(80);
  return (
    <>
      <Shown title="One of several">
        <Choices
          label="Filter"
          chosen={filter}
          onChoose={setFilter}
          choices={[
            { id: "all", label: "All" },
            { id: "done", label: <Rated rating="green" word="Done" /> },
            { id: "needs", label: <Rated rating="unrated" word="Needs" /> },
            { id: "flagged", label: <Rated rating="red" word="Flagged" /> },
          ]}
        />
        <Choices
          label="Quality"
          columns={3}
          chosen={filter}
          onChoose={setFilter}
          choices={[
            { id: "ultra", label: "Ultra", text: "Slower, and worth it", wide: true },
            { id: "all", label: "Premium" },
            { id: "great", label: "Great", disabled: true },
            { id: "long", label: longName },
          ]}
        />
        <Choices
          label="Engine"
          look="chips"
          chosen={filter}
          onChoose={setFilter}
          choices={[
            { id: "all", label: "Automatic" },
            { id: "kling", label: "Kling" },
            { id: "omni", label: "Omni", disabled: true },
            { id: "long", label: longName },
          ]}
        />
        <Choices
          label="Look"
          look="tiles"
          chosen={look}
          onChoose={setLook}
          choices={[
            { id: "harbour", label: "Harbour", picture: <Picture path={sunset} alt="" /> },
            { id: "noir", label: "Noir", text: "Hard light, deep shadow" },
            { id: "off", label: "Not here", text: "Needs a reference", disabled: true },
            { id: "own", label: longName, text: longName, wide: true },
          ]}
        />
        <Choices
          label="Frame"
          look="frames"
          chosen={frame}
          onChoose={setFrame}
          choices={[
            { id: "9:16", label: "Reels", text: "9:16", frame: [9, 16] },
            { id: "1:1", label: "Square", text: "1:1", frame: [1, 1] },
            { id: "16:9", label: "Television", text: "16:9", frame: [16, 9] },
            { id: "2.39:1", label: "Cinema", text: "2.39:1", frame: [2.39, 1] },
          ]}
        />
      </Shown>

      <Shown title="Ratings and signs">
        <div className="row">
          {ratings.map((rating) => (
            <Button key={rating}>
              <Rated rating={rating} word={ratingWords[rating]} />
            </Button>
          ))}
        </div>
        <div className="row">
          {ratings.map((rating) => (
            <span key={rating} style={{ position: "relative" }}>
              <Picture path={sunset} alt="" style={{ width: 72, borderRadius: 4 }} />
              <span style={{ position: "absolute", right: 5, top: 5, display: "grid" }}>
                <Rating rating={rating} onPicture />
              </span>
            </span>
          ))}
        </div>
        <div className="row">
          {["male", "female", "any"].map((gender) => (
            <Icon key={gender} name={faceOf(gender)} size={32} />
          ))}
          {["male", "female", "any"].map((gender) => (
            <Icon key={gender} name={faceOf(gender)} />
          ))}
          <IconButton icon="star" label="Favourite" full aria-pressed />
        </div>
        <div className="row">
          {newIcons.map((icon) => (
            <IconButton key={icon} icon={icon} label={icon} />
          ))}
        </div>
        <p>▶ ◀ ↔ ⏸ ✕ ✓ → 🟢 🎬 🌙 🎭 ✏️ 🔄 ⭐ 1 2 3</p>
        <div data-neutral style={{ padding: 12 }}>
          <Slider quiet aria-label="Volume" value={volume} onChange={setVolume} />
          <div className="row">
            <Button>Around film</Button>
            <Button tone="quiet">all is grey</Button>
          </div>
        </div>
      </Shown>

      <Shown title="Sections">
        <div>
          <Section
            lead="STEP 1"
            title="Location"
            chosen={<Picture path={sunset} alt="Harbour" />}
            isComplete
            isOpen={step === "location"}
            onToggle={(isOpen) => setStep(isOpen ? "location" : "")}
          >
            One of these is open at a time.
          </Section>
          <Section
            lead="STEP 2"
            title="Cast & Wardrobe"
            tools={<IconButton icon="plus" size="small" label="Add somebody" />}
            chosen="Mara, Jon"
            isComplete
            isOpen={step === "cast"}
            onToggle={(isOpen) => setStep(isOpen ? "cast" : "")}
          >
            MARA and JON.
          </Section>
          <Section title={longName} chosen={longName}>
            Folds by itself.
          </Section>
          <Section icon="home" title="Locations" count={3}>
            Three of them.
          </Section>
          <Section icon="image" title="Opening Frame">
            None yet.
          </Section>
        </div>
        <div>
          <Section look="caps" title="Composer style">
            …
          </Section>
          <Section look="caps" title="Genre" count="1/2" startsOpen>
            Piano
          </Section>
          <Section look="caps" title="Advanced" chosen="slow · 40%">
            …
          </Section>
        </div>
        <div className="row">
          <PopoverButton
            label="Rename"
            icon="edit"
            content={(close) => <TextField label="Name" value="Harbour" onChange={() => {}} onBlur={close} />}
          >
            Rename
          </PopoverButton>
          <PopoverButton
            label="About capturing"
            content={() => "Pause the video, then hit Capture to keep the frame."}
          />
        </div>
      </Shown>
    </>
  );
}

/**
 * Sets the sign of a rating beside a word. The word is passed in and not looked up, because the
 * filter says "Done" or "Needs" where the row of ratings uses the words of the kit. It goes inside
 * choices and buttons alike, so it is a span, which may stand within a button. Wrapping is turned
 * off to keep sign and word on one line when space is short.
 */
function Rated({ rating, word }: { rating: TakeRating; word: string }) {
  return (
    <span className="row" style={{ gap: 5, flexWrap: "nowrap" }}>
      <Rating rating={rating} worded /> {word}
    </span>
  );
}
