import { payoutPlatformsOf } from '../payoutFeeDescription.ts';
import {
  PAYOUT_FEE_COUNTERPART_NOTE,
  PAYOUT_FEE_SAMPLE_SUBTITLE,
  payoutFeeDescriptionLengthRuleOf,
  payoutFeeDescriptionSamplesOf,
  payoutFeeLinePageLeadOf,
  payoutFeeSubAccountNoteOf,
} from '../payoutFeeLine.ts';
import type { TaxCsvLinePageContext } from '../taxCsvLinePageContext.ts';
import { DescriptionSamples } from './DescriptionSamples.tsx';
import { JournalLineFields } from './JournalLineFields.tsx';

/** The page has no switch for the line: the seller decides for all of the accounting whether it is output. */
export function PayoutFeeLinePage({ context }: { readonly context: TaxCsvLinePageContext }) {
  const { settings, draft, selectedPlatforms } = context;
  const { taxSoftware, descriptionMaxLength } = settings;
  const line = draft.payoutFeeLine;
  if (!line || !settings.payoutFeeLine) return null;

  const payoutPlatforms = payoutPlatformsOf(selectedPlatforms);
  const lead = payoutFeeLinePageLeadOf(context.includesPayoutFeesInAccounting);
  return (
    <>
      <div className="flex flex-col gap-1">
        {lead && <p className="text-sm leading-6 text-ink-soft">{lead}</p>}
        <p className="text-xs text-ink-faint">{PAYOUT_FEE_COUNTERPART_NOTE}</p>
      </div>
      <JournalLineFields
        context={context}
        line={line}
        subAccountNote={payoutFeeSubAccountNoteOf(payoutPlatforms, taxSoftware)}
        descriptionFields={settings.payoutFeeLine.descriptionFields}
        hasOmittedField={false}
      />
      <DescriptionSamples
        samples={payoutFeeDescriptionSamplesOf(line.descriptionTemplate, payoutPlatforms)}
        descriptionMaxLength={descriptionMaxLength}
        taxSoftware={taxSoftware}
        selectedPlatforms={selectedPlatforms}
        subtitle={PAYOUT_FEE_SAMPLE_SUBTITLE}
        lengthAdvice={{
          lengthRuleText: payoutFeeDescriptionLengthRuleOf(descriptionMaxLength, taxSoftware),
          overflowWarningText: null,
        }}
      />
    </>
  );
}
