import type { AccountQuestion } from '#screens/catalogue/attentions/accountQuestions.ts';
import { PlatformSetupOffer } from '#screens/catalogue/platformLogins/platformAccountSetup.ts';
import {
  SETUP_OFFER_LABELS,
  TAKEOVER_CONSEQUENCE_TEXTS,
} from '#screens/catalogue/product/productScreenWords.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { phraseWrappingTextClass } from '#screens/kit/basics/controlClasses.ts';
import { AccountAdditionDeclineButton } from '#screens/kit/platforms/AccountAdditionDeclineButton.tsx';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';

type PlatformAccountQuestionInputs = {
  readonly ports: Pick<ListingScreenPorts, 'loggedInAccountPort'>;
  readonly platformCode: string;
  /** The marketplace's name. */
  readonly displayName: string;
  readonly setupOffers: readonly PlatformSetupOffer[];
  readonly askedAccountQuestion: AccountQuestion | null;
  readonly isSettingUp: boolean;
  readonly onSetupChosen: (offer: PlatformSetupOffer) => void;
};

/** Asks whether the account with which the seller is logged in belongs to Selvio. */
export function PlatformAccountQuestionBlock({
  ports,
  platformCode,
  displayName,
  setupOffers,
  askedAccountQuestion,
  isSettingUp,
  onSetupChosen,
}: PlatformAccountQuestionInputs) {
  if (!askedAccountQuestion || setupOffers.length === 0) return null;
  const isTakeoverOffered = setupOffers.includes(PlatformSetupOffer.TAKE_OVER_PLATFORM_ACCOUNT);
  return (
    <div data-account-question={platformCode} className="flex flex-col gap-2">
      <div className="flex flex-wrap items-center gap-2">
        {setupOffers.map((offer) => (
          <button
            key={offer}
            type="button"
            disabled={isSettingUp}
            onClick={() => onSetupChosen(offer)}
            className={cn(buttonSecondaryClass, buttonSizeClass.medium, 'max-w-full')}
          >
            <span className="truncate">
              {SETUP_OFFER_LABELS[offer]}（{askedAccountQuestion.askedAccount.displayName}）
            </span>
          </button>
        ))}
        {setupOffers.includes(PlatformSetupOffer.ADD_PLATFORM_ACCOUNT) && (
          <AccountAdditionDeclineButton
            loggedInAccountPort={ports.loggedInAccountPort}
            platformCode={platformCode}
            platformName={displayName}
            askedQuestion={askedAccountQuestion}
          />
        )}
      </div>
      {isTakeoverOffered && (
        <div className={cn('flex flex-col gap-1 text-xs text-warning', phraseWrappingTextClass)}>
          {TAKEOVER_CONSEQUENCE_TEXTS.map((text) => (
            <p key={text}>・{text}</p>
          ))}
        </div>
      )}
    </div>
  );
}
