import "./tip.css";

const delay = 450;

/** Shows the words of `data-tip` beside any element that has them, when the pointer rests on it or the Tab key
 *  reaches it. Words that were cut off with "…" are told whole. Call once for the window. */
export function showTips(): void {
  const tip = document.createElement("div");
  tip.className = "studio-tip";
  tip.id = "studio-tip";
  tip.role = "tooltip";
  tip.popover = "manual";
  document.body.append(tip);

  let shownAt: HTMLElement | null = null;
  let timer = 0;

  function hide(): void {
    clearTimeout(timer);
    tip.hidePopover();
    shownAt?.removeAttribute("aria-describedby");
    shownAt = null;
  }

  function show(target: HTMLElement): void {
    if (!target.isConnected || !target.dataset.tip) return;
    tell(target, target.dataset.tip);
    // A tip that is also the element's name would be read out twice.
    if (target.ariaLabel !== target.dataset.tip && !target.hasAttribute("aria-describedby")) {
      target.setAttribute("aria-describedby", tip.id);
      shownAt = target;
    }
  }

  function tell(target: HTMLElement, words: string): void {
    tip.textContent = words;
    tip.showPopover({ source: target });
  }

  let pointed: Element | null = null;
  let place = { x: 0, y: 0 };
  document.addEventListener("pointermove", ({ x, y }) => {
    place = { x, y };
  });
  document.addEventListener("pointerover", (event) => {
    const over = event.target as Element;
    const target = over.closest<HTMLElement>("[data-tip]");
    if ((target ?? over) === pointed) return;
    pointed = target ?? over;
    hide();
    // While something is dragged a tip would cover the place where it is to go.
    if (event.pointerType === "touch" || event.buttons > 0) return;
    timer = window.setTimeout(() => {
      if (target) return show(target);
      const cut = cutWordsAt(place, over);
      if (cut) tell(cut, cut.textContent);
    }, delay);
  });
  document.addEventListener("focusin", (event) => {
    const target = event.target as HTMLElement;
    hide();
    if (target.dataset.tip && target.matches(":focus-visible"))
      timer = window.setTimeout(show, delay, target);
  });
  for (const event of ["pointerdown", "keydown", "focusout", "scroll", "dragstart"]) {
    document.addEventListener(event, hide, { capture: true, passive: true });
  }
}

/** They may lie below what takes the press, but in no layer below that. */
function cutWordsAt({ x, y }: { x: number; y: number }, over: Element): HTMLElement | undefined {
  const layer = over.closest("body > *");
  return (document.elementsFromPoint(x, y) as HTMLElement[]).find(
    (element) =>
      element.scrollWidth > element.clientWidth + 1 &&
      layer?.contains(element) &&
      getComputedStyle(element).textOverflow === "ellipsis",
  );
}
