import { ShieldCheckIcon } from 'lucide-react';
import { useState } from 'react';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ActionButton } from '#screens/kit/operations/ActionButton.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import type { WarningConsentServerPort } from '#screens/server/attentions/attentionAnswerServer.ts';
import { outcomeOfAnswer } from '#screens/server/product/requestedConfirmationSending.ts';
import { useListingOperation } from '../fields/useListingOperation.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import {
  WARNING_CONSENT_WITHDRAW_LABEL,
  WARNING_CONSENT_WITHDRAWING_LABEL,
  warningConsentLineOf,
} from './warningConsentLine.ts';

type WarningConsentInputs = Pick<ProductSectionProps, 'readingNumber' | 'account'> & {
  /** Without one, the consent is only shown. */
  readonly serverPort: WarningConsentServerPort | undefined;
  readonly platformCode: string;
  readonly listingSetting: Pick<ListingSetting, 'listingSettingId' | 'warningConsent'>;
};

/** A warning of the marketplace to which the seller agreed once and for all. */
export function WarningConsentLine({
  serverPort,
  platformCode,
  listingSetting: { listingSettingId, warningConsent },
  ...record
}: WarningConsentInputs) {
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const { isBusy, run } = useListingOperation({ ...record, setNotice });
  const line = warningConsentLineOf(platformCode, warningConsent);
  if (!line) return null;

  const withdraw = (port: WarningConsentServerPort) =>
    run(async () => {
      const answer = await port.withdrawWarningConsent(listingSettingId);
      return answer.kind === ServerAnswerKind.DONE
        ? outcomeOfAnswer(answer)
        : { end: SaveEnd.REFUSED, notice: failureNoticeOf(answer) };
    });
  return (
    <div className="flex flex-col gap-1">
      <div className="flex items-center gap-1.5 text-xs text-ink-soft">
        <ShieldCheckIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />
        <span className="truncate">{line.text}</span>
        <InfoHint label="確認済みの警告">{line.hintText}</InfoHint>
        {serverPort && (
          <ActionButton
            busy={isBusy}
            onClick={() => void withdraw(serverPort)}
            className={buttonQuietClass}
          >
            {isBusy ? WARNING_CONSENT_WITHDRAWING_LABEL : WARNING_CONSENT_WITHDRAW_LABEL}
          </ActionButton>
        )}
      </div>
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}
