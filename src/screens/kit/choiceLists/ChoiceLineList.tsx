import { ChevronRightIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import {
  ChoiceLineForm,
  type ChoiceOffer,
  choiceNameSentByPress,
  chosenOfferOf,
  isChoiceAvailable,
} from '#screens/catalogue/choices/choiceLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass, linedSurfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { keepEnterInsideField, onlyFirstPress } from '#screens/kit/basics/pressRules.ts';

export type ChoiceLineChoosing = DecidingOnPress | ChoosingBeforeDeciding;

type DecidingOnPress = {
  readonly form: ChoiceLineForm.DECIDES_ON_PRESS;
  readonly isSending?: boolean;
  readonly onDecide: (choiceName: string) => void;
};

type ChoosingBeforeDeciding = {
  readonly form: ChoiceLineForm.CHOSEN_BEFORE_DECIDING;
  readonly chosenChoiceName: string | null;
  readonly onChosenChange: (choiceName: string) => void;
  /** Stands under the line while it is chosen. */
  readonly renderChosenLineContent?: (choiceName: string) => ReactNode;
};

type ChoiceLineListInputs = {
  readonly groupLabel: string;
  readonly offers: readonly ChoiceOffer[];
  readonly choosing: ChoiceLineChoosing;
};

export function ChoiceLineList({ groupLabel, offers, choosing }: ChoiceLineListInputs) {
  const className = cn(linedSurfaceClass, 'min-w-0');
  if (choosing.form === ChoiceLineForm.CHOSEN_BEFORE_DECIDING) {
    return (
      <div
        role="radiogroup"
        aria-label={groupLabel}
        data-choice-line-form={choosing.form}
        className={className}
      >
        <ChosenLines offers={offers} choosing={choosing} />
      </div>
    );
  }
  return (
    <fieldset
      aria-label={groupLabel}
      aria-busy={choosing.isSending === true}
      data-choice-line-form={choosing.form}
      className={className}
    >
      {offers.map((offer) => (
        <DecidingLine key={offer.choiceName} offer={offer} choosing={choosing} />
      ))}
    </fieldset>
  );
}

const lineClass = 'flex min-h-12 w-full items-center gap-3 px-4 py-3 text-left text-sm';

function DecidingLine({
  offer,
  choosing: { isSending = false, onDecide },
}: {
  readonly offer: ChoiceOffer;
  readonly choosing: DecidingOnPress;
}) {
  const textId = useId();
  const isAvailable = isChoiceAvailable(offer);
  return (
    <button
      type="button"
      data-choice-line={offer.choiceName}
      disabled={isSending}
      aria-disabled={!isAvailable}
      aria-labelledby={`${textId}-label`}
      aria-describedby={isDescribed(offer) ? `${textId}-description` : undefined}
      onClick={onlyFirstPress(() => {
        const choiceName = choiceNameSentByPress(offer, isSending);
        if (choiceName !== null) onDecide(choiceName);
      })}
      className={cn(
        lineClass,
        focusRingInsideClass,
        'disabled:opacity-50',
        isAvailable && 'transition-colors duration-100 hover:bg-hover active:bg-fill',
      )}
    >
      <OfferTexts
        offer={offer}
        textId={textId}
        labelClass={cn('font-semibold', !isAvailable && 'text-ink-faint')}
      />
      <ChevronRightIcon
        aria-hidden="true"
        className={cn('size-4 shrink-0 text-mark', !isAvailable && 'invisible')}
      />
    </button>
  );
}

function ChosenLines({
  offers,
  choosing: { chosenChoiceName, onChosenChange, renderChosenLineContent },
}: {
  readonly offers: readonly ChoiceOffer[];
  readonly choosing: ChoosingBeforeDeciding;
}) {
  const groupName = useId();
  const chosenOffer = chosenOfferOf(offers, chosenChoiceName);
  return offers.map((offer) => {
    const isChosen = offer === chosenOffer;
    const line = (
      <ChosenLine
        key={offer.choiceName}
        offer={offer}
        groupName={groupName}
        isChosen={isChosen}
        onChosenChange={onChosenChange}
      />
    );
    if (!renderChosenLineContent) return line;
    const content = isChosen && renderChosenLineContent(offer.choiceName);
    return (
      <div key={offer.choiceName} data-choice-line-item={offer.choiceName}>
        {line}
        {content && (
          <div data-chosen-line-content="" className="bg-hover pr-4 pb-4 pl-12">
            {content}
          </div>
        )}
      </div>
    );
  });
}

function ChosenLine({
  offer,
  groupName,
  isChosen,
  onChosenChange,
}: {
  readonly offer: ChoiceOffer;
  readonly groupName: string;
  readonly isChosen: boolean;
  readonly onChosenChange: (choiceName: string) => void;
}) {
  const textId = useId();
  const isAvailable = isChoiceAvailable(offer);
  return (
    <div
      data-choice-line={offer.choiceName}
      className={cn(
        lineClass,
        'relative transition-colors duration-100 has-focus-visible:ring-2 has-focus-visible:ring-accent has-focus-visible:ring-inset',
        isChosen ? 'bg-hover' : isAvailable && 'hover:bg-hover active:bg-fill',
      )}
    >
      <input
        type="radio"
        name={groupName}
        checked={isChosen}
        aria-disabled={!isAvailable}
        aria-labelledby={`${textId}-label`}
        aria-describedby={isDescribed(offer) ? `${textId}-description` : undefined}
        onChange={() => {
          const choiceName = choiceNameSentByPress(offer, false);
          if (choiceName !== null) onChosenChange(choiceName);
        }}
        onKeyDown={(event) => keepEnterInsideField(event)}
        className={cn(
          'absolute inset-0 size-full appearance-none outline-hidden',
          isAvailable ? 'cursor-pointer' : 'cursor-not-allowed',
        )}
      />
      <span
        aria-hidden="true"
        data-choice-mark=""
        className={cn(
          'flex size-5 shrink-0 items-center justify-center rounded-full border-[1.5px] bg-white',
          isChosen ? 'border-accent' : 'border-mark',
          !isAvailable && 'opacity-50',
        )}
      >
        {isChosen && <span data-choice-mark-dot="" className="size-2.5 rounded-full bg-accent" />}
      </span>
      <OfferTexts
        offer={offer}
        textId={textId}
        labelClass={cn('font-medium', !isAvailable && 'text-ink-faint')}
      />
      {offer.effectText && (
        <span
          data-choice-effect=""
          className={cn('shrink-0 tabular-nums', isChosen && 'font-semibold')}
        >
          {offer.effectText}
        </span>
      )}
    </div>
  );
}

function isDescribed({ description, unavailableReason }: ChoiceOffer): boolean {
  return Boolean(description || unavailableReason);
}

function OfferTexts({
  offer,
  textId,
  labelClass,
}: {
  readonly offer: ChoiceOffer;
  readonly textId: string;
  readonly labelClass: string;
}) {
  return (
    <span className="flex min-w-0 flex-1 flex-col gap-0.5">
      <span id={`${textId}-label`} data-choice-label="" className={labelClass}>
        {offer.label}
      </span>
      <span
        id={`${textId}-description`}
        className="flex flex-col gap-0.5 text-xs text-ink-faint empty:hidden"
      >
        {offer.description && <span>{offer.description}</span>}
        {offer.unavailableReason && (
          <span data-choice-unavailable="">
            {offer.unavailableReason}
            {offer.unavailableErrorNumber && `（${offer.unavailableErrorNumber}）`}
          </span>
        )}
      </span>
    </span>
  );
}
