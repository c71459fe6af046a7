import {
  type ClipboardEvent,
  type KeyboardEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import {
  caretAtTemplateOffset,
  insertFieldAt,
  partEndingAt,
  pastedTextOf,
  removePartBefore,
  type TemplateCaret,
  templateOffsetOf,
  templatePartsOf,
} from '#screens/catalogue/fields/templateFieldPolicy.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import {
  caretOffsetOf,
  deleteSelectionIn,
  drawTemplate,
  isSingleCaretIn,
  placeCaretAtOffset,
  readTemplate,
  type TemplateFieldChoice,
} from './templateFieldBox.ts';

export type { TemplateFieldChoice };

type TemplateFieldOwner = {
  readonly template: string;
  readonly fieldChoices: readonly TemplateFieldChoice[];
  readonly onTemplateChange: (template: string) => void;
};

/**
 * Edits a template in a box that the browser edits. React draws the box without content; the template is
 * drawn into it here, and read back after every change.
 */
export function useTemplateFieldEditing(owner: TemplateFieldOwner) {
  const { template, fieldChoices } = owner;
  const box = useRef<HTMLDivElement>(null);
  const latestOwner = useLatestValue(owner);
  const [editing] = useState(() => templateEditingOf(box, latestOwner));

  const choicesSignature = signatureOf(fieldChoices);
  useLayoutEffect(
    () => editing.followOwner(template, choicesSignature),
    [editing, template, choicesSignature],
  );

  useEffect(() => {
    const listening = new AbortController();
    const { signal } = listening;
    // React's own event of this name is made from others and comes too late.
    box.current?.addEventListener('beforeinput', editing.onBeforeInput, { signal });
    document.addEventListener('selectionchange', editing.rememberCaret, { signal });
    return () => listening.abort();
  }, [editing]);

  return { box, insertField: editing.insertField, boxEvents: editing.boxEvents };
}

function signatureOf(fieldChoices: readonly TemplateFieldChoice[]): string {
  return fieldChoices
    .map((choice) => `${choice.fieldCode}:${choice.fieldName}:${choice.isSometimesEmpty}`)
    .join('|');
}

function templateEditingOf(
  boxHolder: RefObject<HTMLDivElement | null>,
  owner: Readonly<RefObject<TemplateFieldOwner>>,
) {
  let isComposing = false;
  let lastCaretOffset: number | null = null;
  let pendingFieldCodes: readonly string[] = [];
  let drawnChoicesSignature: string | null = null;
  let receivedTemplate: string | null = null;
  let templateReplacedWhileComposing: string | null = null;

  const knownCodes = () => owner.current.fieldChoices.map((choice) => choice.fieldCode);

  const handOver = (template: string) => {
    if (template !== owner.current.template) owner.current.onTemplateChange(template);
  };

  const handTypedTemplateOver = (box: HTMLElement) => {
    const template = readTemplate(box);
    // A line break that the browser leaves in an emptied box would keep the placeholder away.
    if (template === '') box.replaceChildren();
    handOver(template);
  };

  const draw = (box: HTMLElement, template: string) => {
    drawTemplate(box, template, owner.current.fieldChoices);
    drawnChoicesSignature = signatureOf(owner.current.fieldChoices);
  };

  const drawWithCaret = (box: HTMLElement, template: string, caretOffset: number) => {
    draw(box, template);
    placeCaretAtOffset(box, caretOffset);
    lastCaretOffset = caretOffset;
  };

  const applyEdit = (
    box: HTMLElement,
    { template, caret }: { readonly template: string; readonly caret: TemplateCaret },
  ) => {
    const parts = templatePartsOf(template, knownCodes());
    drawWithCaret(box, template, templateOffsetOf(parts, caret));
    handOver(template);
  };

  const caretIn = (template: string, offset: number) =>
    caretAtTemplateOffset(
      templatePartsOf(template, knownCodes()),
      Math.min(offset, template.length),
    );

  const insertFieldIn = (box: HTMLElement, fieldCode: string) => {
    deleteSelectionIn(box);
    const template = readTemplate(box);
    const offset = caretOffsetOf(box) ?? lastCaretOffset;
    const caret = offset === null ? null : caretIn(template, offset);
    applyEdit(box, insertFieldAt(template, caret, fieldCode, knownCodes()));
  };

  /** The browser would only step into the field before the caret. */
  const removeFieldBeforeCaret = (event: { readonly preventDefault: () => void }) => {
    const box = boxHolder.current;
    const offset = box && isSingleCaretIn(box) ? caretOffsetOf(box) : null;
    if (!box || offset === null) return;
    const template = readTemplate(box);
    const partBefore = partEndingAt(templatePartsOf(template, knownCodes()), offset);
    if (partBefore?.kind !== 'FIELD') return;
    event.preventDefault();
    applyEdit(box, removePartBefore(template, caretIn(template, offset), knownCodes()));
  };

  return {
    followOwner: (template: string, choicesSignature: string) => {
      const isReplaced = template !== receivedTemplate;
      receivedTemplate = template;
      if (isComposing) {
        if (isReplaced) templateReplacedWhileComposing = template;
        return;
      }
      const box = boxHolder.current;
      if (!box) return;
      // What was typed stands in the box already. Drawn anew, it would lose the caret.
      if (readTemplate(box) === template && choicesSignature === drawnChoicesSignature) return;
      draw(box, template);
      if (document.activeElement === box) placeCaretAtOffset(box, template.length);
    },

    rememberCaret: () => {
      const box = boxHolder.current;
      lastCaretOffset = (box && caretOffsetOf(box)) ?? lastCaretOffset;
    },

    insertField: (fieldCode: string) => {
      if (isComposing) pendingFieldCodes = [...pendingFieldCodes, fieldCode];
      else if (boxHolder.current) insertFieldIn(boxHolder.current, fieldCode);
    },

    onBeforeInput: (event: InputEvent) => {
      if (isComposing || event.isComposing) return;
      if (event.inputType === 'insertParagraph' || event.inputType === 'insertLineBreak') {
        event.preventDefault();
      }
      if (event.inputType === 'deleteContentBackward') removeFieldBeforeCaret(event);
    },

    boxEvents: {
      onInput: () => {
        if (!isComposing && boxHolder.current) handTypedTemplateOver(boxHolder.current);
      },
      onCompositionStart: () => {
        isComposing = true;
        templateReplacedWhileComposing = null;
      },
      onCompositionEnd: () => {
        isComposing = false;
        const box = boxHolder.current;
        if (!box) return;
        const replacement = templateReplacedWhileComposing;
        if (replacement === null) handTypedTemplateOver(box);
        else drawWithCaret(box, replacement, replacement.length);
        const fieldCodes = pendingFieldCodes;
        pendingFieldCodes = [];
        for (const fieldCode of fieldCodes) insertFieldIn(box, fieldCode);
      },
      onKeyDown: (event: KeyboardEvent) => {
        if (isComposing || event.nativeEvent.isComposing || event.keyCode === 229) return;
        if (event.key === 'Enter') event.preventDefault();
        if (event.key === 'Backspace') removeFieldBeforeCaret(event);
      },
      onPaste: (event: ClipboardEvent) => {
        event.preventDefault();
        const box = boxHolder.current;
        if (isComposing || !box) return;
        const pastedText = pastedTextOf(event.clipboardData.getData('text/plain'));
        deleteSelectionIn(box);
        const template = readTemplate(box);
        const offset = Math.min(caretOffsetOf(box) ?? template.length, template.length);
        const pastedTemplate = template.slice(0, offset) + pastedText + template.slice(offset);
        applyEdit(box, {
          template: pastedTemplate,
          caret: caretIn(pastedTemplate, offset + pastedText.length),
        });
      },
      onDrop: (event: { readonly preventDefault: () => void }) => event.preventDefault(),
    },
  };
}
