import "./tip.css";

const delay = 450;

/** Shows the words of `data-tip` beside any element that has them, when the pointer rests on it or the Tab key
 *  reaches it. Call once for the window. */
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
    tip.textContent = target.dataset.tip;
    tip.showPopover({ source: target });
    // A tip that is also the element's name would be read out twice.
    if (target.ariaLabel !== target.dataset.tip && !target.hasAttribute("aria-describedby")) {
      target.setAttribute("aria-describedby", tip.id);
      shownAt = target;
    }
  }

  let pointed: HTMLElement | null = null;
  document.addEventListener("pointerover", (event) => {
    const target = (event.target as Element).closest<HTMLElement>("[data-tip]");
    if (target === pointed) return;
    pointed = target;
    hide();
    if (target && event.pointerType !== "touch") timer = window.setTimeout(show, delay, target);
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
