import { fieldTextOf, templatePartsOf } from '#screens/catalogue/fields/templateFieldPolicy.ts';
import { templateFieldChipClassOf } from './templateFieldChip.ts';

/** A field that may stand in the template. */
export type TemplateFieldChoice = {
  readonly fieldCode: string;
  readonly fieldName: string;
  /** Some sales leave it empty. */
  readonly isSometimesEmpty: boolean;
};

/** Fields become chips that can only be removed whole, the rest is text. */
export function drawTemplate(
  box: HTMLElement,
  template: string,
  fieldChoices: readonly TemplateFieldChoice[],
): void {
  const choiceByCode = new Map(fieldChoices.map((choice) => [choice.fieldCode, choice]));
  const nodes = templatePartsOf(template, [...choiceByCode.keys()]).map((part) => {
    if (part.kind === 'TEXT') return part.text;
    const choice = choiceByCode.get(part.fieldCode);
    const chip = document.createElement('span');
    chip.contentEditable = 'false';
    chip.dataset.fieldCode = part.fieldCode;
    chip.dataset.sometimesEmpty = String(choice?.isSometimesEmpty ?? false);
    chip.className = templateFieldChipClassOf(choice?.isSometimesEmpty ?? false);
    chip.textContent = choice?.fieldName ?? part.fieldCode;
    return chip;
  });
  box.replaceChildren(...nodes);
}

/** The template that a box, or a part of it, shows. */
export function readTemplate(node: Node): string {
  if (node instanceof Text) return node.data.replaceAll('\u00a0', ' ');
  const fieldCode = node instanceof HTMLElement ? node.dataset.fieldCode : undefined;
  return fieldCode === undefined
    ? Array.from(node.childNodes, readTemplate).join('')
    : fieldTextOf(fieldCode);
}

/** In the template; null while the document's selection begins elsewhere. */
export function caretOffsetOf(box: HTMLElement): number | null {
  const selection = selectedRangeIn(box);
  if (!selection) return null;
  const stretch = document.createRange();
  stretch.setStart(box, 0);
  stretch.setEnd(selection.startContainer, selection.startOffset);
  return readTemplate(stretch.cloneContents()).length;
}

export function placeCaretAtOffset(box: HTMLElement, offset: number): void {
  box.focus({ preventScroll: true });
  const selection = document.getSelection();
  let start = 0;
  for (const [position, child] of box.childNodes.entries()) {
    const end = start + readTemplate(child).length;
    if (start < offset && offset <= end) {
      if (child instanceof Text) selection?.collapse(child, offset - start);
      else selection?.collapse(box, position + 1);
      return;
    }
    start = end;
  }
  selection?.collapse(box, 0);
}

export function isSingleCaretIn(box: HTMLElement): boolean {
  return selectedRangeIn(box)?.collapsed ?? false;
}

export function deleteSelectionIn(box: HTMLElement): void {
  const selection = selectedRangeIn(box);
  if (selection && !selection.collapsed && box.contains(selection.endContainer)) {
    selection.deleteContents();
  }
}

function selectedRangeIn(box: HTMLElement): Range | null {
  const selection = document.getSelection();
  const range = selection && selection.rangeCount > 0 ? selection.getRangeAt(0) : null;
  return range && box.contains(range.startContainer) ? range : null;
}
