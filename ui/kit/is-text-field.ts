const withoutText = new Set([
  "button",
  "checkbox",
  "color",
  "file",
  "image",
  "radio",
  "range",
  "reset",
  "submit",
]);

/** Whether keys that are pressed in the element are words for it. */
export function isTextField(element: EventTarget | null): boolean {
  if (element instanceof HTMLInputElement) return !withoutText.has(element.type);
  return (
    element instanceof HTMLTextAreaElement || (element instanceof HTMLElement && element.isContentEditable)
  );
}
