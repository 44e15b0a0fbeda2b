/** Icons of the component library that nobody has named: they would be heard by their English names, beside the text. */
const ICONS = '.anticon[role="img"][aria-label]:not([aria-hidden])';
/** The rows of forms, and what names the field in them. */
const ROWS = '.ant-form-item, .yqt-flow-field';
const LABELS = '.ant-form-item-label > label, .yqt-flow-field-label';
/** Controls that a `label` doesn't reach by itself, or not in each form of the library. */
const CONTROLS = `input:not([type="hidden"], [type="checkbox"], [type="radio"], [type="file"]), textarea, [contenteditable="true"],
  [role="radiogroup"], [role="group"], [role="slider"], [role="switch"], [role="combobox"], [role="listbox"], .ant-rate, .ant-segmented`;

/** Editors for code name themselves by their language, where no form has a better name. */
const CODE = '.cm-content';
/** The library draws these check boxes beside their texts, and ties them to nothing. */
const LOOSE_BOXES = ':is(.ant-transfer-list-content-item, .ant-transfer-list-header) input[type="checkbox"]';

let lastId = 0;

function idOf(element: Element): string {
  if (!element.id) {
    lastId += 1;
    element.id = `yqt-label-${lastId}`;
  }
  return element.id;
}

const isNamed = (control: Element): boolean =>
  (control.hasAttribute('aria-label') && !control.matches(CODE)) ||
  control.hasAttribute('aria-labelledby') ||
  Boolean((control as HTMLInputElement).labels?.length);

function nameControls(item: Element): void {
  const label = item.querySelector(LABELS);
  if (!label || label.closest(ROWS) !== item) return;
  for (const control of item.querySelectorAll(CONTROLS)) {
    if (isNamed(control) || control.closest(ROWS) !== item) continue;
    control.setAttribute('aria-labelledby', idOf(label));
  }
}

function mend(added: Element): void {
  for (const icon of [added, ...added.querySelectorAll(ICONS)]) {
    if (icon.matches(ICONS) && icon.classList.contains(`anticon-${icon.ariaLabel}`)) icon.ariaHidden = 'true';
  }
  for (const box of added.querySelectorAll(LOOSE_BOXES)) {
    box.setAttribute('aria-labelledby', idOf(box.closest('li, .ant-transfer-list-header')!));
  }
  for (const star of added.querySelectorAll('.ant-rate [role="radio"]')) star.ariaLabel = star.ariaPosInSet;
  for (const button of added.querySelectorAll('.ant-input-search button:not([aria-label])')) {
    if (!button.textContent)
      button.ariaLabel = button.closest('.ant-input-search')!.querySelector('input')!.placeholder;
  }
  const around = added.closest(ROWS);
  if (around) nameControls(around);
  for (const item of added.querySelectorAll(ROWS)) nameControls(item);
}

/** Lets screen readers leave out the icons beside texts, and say the label of every control in a form. */
export function mendSpokenNames(): void {
  const watch = new MutationObserver((changes) => {
    for (const { addedNodes } of changes) {
      for (const node of addedNodes) if (node instanceof Element) mend(node);
    }
  });
  watch.observe(document, { childList: true, subtree: true });
}
