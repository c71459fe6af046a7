import { TriangleAlertIcon } from 'lucide-react';
import { useId } from 'react';
import type { PlatformDescriptionSample } from '#screens/catalogue/accounting/taxCsvSettings.ts';
import type { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import {
  type DescriptionLengthAdvice,
  type DescriptionSampleLine,
  descriptionLengthAdviceOf,
  descriptionSampleLinesOf,
} from '../descriptionSamples.ts';

type DescriptionSamplesInputs = {
  readonly samples: readonly PlatformDescriptionSample[];
  readonly descriptionMaxLength: number | null;
  readonly taxSoftware: TaxSoftware;
  readonly selectedPlatforms: readonly NamedPlatform[];
  readonly subtitle?: string;
  /** In place of what the samples advise. */
  readonly lengthAdvice?: DescriptionLengthAdvice;
};

/** What a description becomes on each marketplace. */
export function DescriptionSamples({
  samples,
  descriptionMaxLength,
  taxSoftware,
  selectedPlatforms,
  subtitle = '例の売上・フリマごと',
  lengthAdvice = descriptionLengthAdviceOf(samples, descriptionMaxLength, taxSoftware),
}: DescriptionSamplesInputs) {
  const headingId = useId();
  const { lengthRuleText, overflowWarningText } = lengthAdvice;
  const lines = descriptionSampleLinesOf(samples, descriptionMaxLength, selectedPlatforms);
  return (
    <section aria-label="摘要の見本" className="flex flex-col gap-1.5">
      <h4 id={headingId} className="text-xs font-semibold">
        摘要の見本 <span className="font-normal text-ink-faint">{subtitle}</span>
      </h4>
      {lines.length > 0 && (
        <ul
          aria-labelledby={headingId}
          className="divide-y divide-dashed divide-line-strong rounded-lg border border-dashed border-line-strong"
        >
          {lines.map((line) => (
            <SampleLine key={line.platformCode} line={line} />
          ))}
        </ul>
      )}
      {overflowWarningText && (
        <p
          role="status"
          className="flex items-start gap-2 rounded-lg border border-warning-line bg-warning-ground px-3 py-2 text-xs text-warning"
        >
          <TriangleAlertIcon aria-hidden="true" className="mt-0.5 size-3.5 shrink-0" />
          {overflowWarningText}
        </p>
      )}
      {lengthRuleText && <p className="text-xs text-ink-faint">{lengthRuleText}</p>}
    </section>
  );
}

function SampleLine({ line }: { readonly line: DescriptionSampleLine }) {
  return (
    <li className="flex items-start gap-2 px-3 py-2">
      <PlatformLogo platform={line} />
      <span className="flex min-w-0 flex-1 flex-col gap-0.5 text-xs">
        <span className="text-sm leading-5 wrap-anywhere">{line.descriptionText}</span>
        {line.omittedFieldTexts.map((text) => (
          <span key={text} className="flex items-center gap-1 font-semibold text-warning">
            <TriangleAlertIcon aria-hidden="true" className="size-3.5 shrink-0" />
            {text}
          </span>
        ))}
        {line.noteTexts.map((text) => (
          <span key={text} className="text-ink-faint">
            {text}
          </span>
        ))}
      </span>
      {line.lengthText && (
        <span
          className={cn(
            'shrink-0 text-xs leading-5 tabular-nums',
            line.isOverMaxLength ? 'font-semibold text-danger' : 'text-ink-faint',
          )}
        >
          {line.lengthText}
        </span>
      )}
    </li>
  );
}
