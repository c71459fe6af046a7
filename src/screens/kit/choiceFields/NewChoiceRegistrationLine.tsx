import { CircleAlertIcon, PlusIcon } from 'lucide-react';
import { useId, useLayoutEffect, useRef, useState } from 'react';
import {
  decideNewChoiceName,
  NewChoiceNameDecisionKind,
  unansweredRegistrationError,
} from '#screens/catalogue/choices/newChoiceNamePolicy.ts';
import {
  buttonLinkClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { ErrorNumberMark } from '#screens/kit/notices/ErrorNumberMark.tsx';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';

/** Null when the name is registered; otherwise why it isn't. */
export type ChoiceRegistrationAnswer =
  null | string | Pick<ErrorNumberEntry, 'customerGuide' | 'number'>;

type NewChoiceRegistrationLineInputs = {
  readonly openLabel: string;
  readonly inputAccessibleName: string;
  readonly confirmLabel: string;
  /** In code points; null for no limit. */
  readonly maxLength: number | null;
  readonly lengthHint?: string;
  readonly isDisabled?: boolean;
  readonly onRegister: (name: string) => Promise<ChoiceRegistrationAnswer>;
};

/** Opens from a button into a field that registers a new name to choose. */
export function NewChoiceRegistrationLine({
  openLabel,
  inputAccessibleName,
  confirmLabel,
  maxLength,
  lengthHint,
  isDisabled = false,
  onRegister,
}: NewChoiceRegistrationLineInputs) {
  const refusalId = useId();
  const hintId = useId();
  const { isOpen, setIsOpen, openButton, input } = useOpeningWithFocus();
  const [name, setName] = useState('');
  const [lastRefusal, setLastRefusal] = useState<ChoiceRegistrationAnswer>(null);
  const [isSending, setIsSending] = useState(false);
  // Ahead of the drawing: two quick presses register once.
  const isRegistering = useRef(false);

  const decision = decideNewChoiceName(name, maxLength);
  const isTooLong = decision.kind === NewChoiceNameDecisionKind.NAME_TOO_LONG;
  const refusal = isTooLong ? decision.errorDescription : lastRefusal;

  const register = async () => {
    if (decision.kind !== NewChoiceNameDecisionKind.REGISTRABLE || isRegistering.current) return;
    isRegistering.current = true;
    // The button would lose the focus, and a refused name is changed in the field.
    input.current?.focus({ preventScroll: true });
    setIsSending(true);
    const answer = await answerOf(() => onRegister(decision.name));
    isRegistering.current = false;
    setIsSending(false);
    setLastRefusal(answer);
    if (answer === null) {
      setName('');
      setIsOpen(false);
    }
  };

  if (!isOpen) {
    return (
      <button
        ref={openButton}
        type="button"
        disabled={isDisabled}
        onClick={() => setIsOpen(true)}
        className={cn(buttonLinkClass, 'min-h-9 w-full justify-start')}
      >
        <PlusIcon aria-hidden="true" />
        {openLabel}
      </button>
    );
  }
  return (
    <div className="flex flex-wrap items-center gap-2">
      <Input
        ref={input}
        aria-label={inputAccessibleName}
        placeholder={inputAccessibleName}
        autoComplete="off"
        value={name}
        disabled={isDisabled}
        // What is typed now would be lost when the answer closes the line.
        readOnly={isSending}
        aria-invalid={refusal !== null}
        aria-describedby={refusal !== null ? refusalId : lengthHint && hintId}
        onChange={(event) => {
          setName(event.target.value);
          setLastRefusal(null);
        }}
        onKeyDown={(event) => keepEnterInsideField(event, register)}
        className="w-auto min-w-40 flex-1"
      />
      <button
        type="button"
        disabled={isDisabled || isSending || isTooLong}
        aria-busy={isSending}
        onClick={register}
        className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
      >
        {confirmLabel}
      </button>
      {lengthHint && (
        <p id={hintId} className="w-full text-xs text-ink-faint">
          {lengthHint}
        </p>
      )}
      {refusal !== null && (
        <p
          id={refusalId}
          role="alert"
          className="flex w-full items-start gap-1 text-xs text-danger"
        >
          <CircleAlertIcon aria-hidden="true" className="mt-0.5 size-3.5 shrink-0" />
          {typeof refusal === 'string' ? (
            <span className="whitespace-pre-line">{refusal}</span>
          ) : (
            <span>
              {refusal.customerGuide} <ErrorNumberMark errorNumber={refusal.number} />
            </span>
          )}
        </p>
      )}
    </div>
  );
}

async function answerOf(
  register: () => Promise<ChoiceRegistrationAnswer>,
): Promise<ChoiceRegistrationAnswer> {
  try {
    return await register();
  } catch {
    return unansweredRegistrationError();
  }
}

function useOpeningWithFocus() {
  const [isOpen, setIsOpen] = useState(false);
  const wasOpen = useRef(false);
  const openButton = useRef<HTMLButtonElement>(null);
  const input = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => {
    if (isOpen) input.current?.focus({ preventScroll: true });
    // The closed line took the focus with it, unless it was elsewhere.
    else if (wasOpen.current && document.activeElement === document.body) {
      openButton.current?.focus({ preventScroll: true });
    }
    wasOpen.current = isOpen;
  }, [isOpen]);
  return { isOpen, setIsOpen, openButton, input };
}
