import type {
  InsertableField,
  PlatformDescriptionSample,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { ContentsFold, ContentsFoldLook } from '#screens/kit/layouts/ContentsFold.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { templateFieldChipClassOf } from '#screens/kit/templateField/templateFieldChip.ts';
import { descriptionFieldExplanationsOf } from '../descriptionFields.ts';

/** What each field of a description holds, and on which marketplaces it differs. */
export function DescriptionFieldExplanations({
  descriptionFields,
  samples,
  selectedPlatforms,
}: {
  readonly descriptionFields: readonly InsertableField[];
  readonly samples: readonly PlatformDescriptionSample[];
  readonly selectedPlatforms: readonly NamedPlatform[];
}) {
  const explanations = descriptionFieldExplanationsOf(descriptionFields, samples);
  return (
    <ContentsFold
      label="項目に入る値と、フリマごとの違い"
      contentNames={explanations.map((explanation) => explanation.fieldName)}
      look={ContentsFoldLook.BOXED}
    >
      <ul className="flex flex-col gap-3 text-xs">
        {explanations.map((explanation) => (
          <li key={explanation.fieldCode} className="flex flex-col gap-1">
            <span className="leading-5">
              <span className={templateFieldChipClassOf(explanation.sometimesEmptyText !== null)}>
                {explanation.fieldName}
              </span>{' '}
              {explanation.valueText}
            </span>
            {explanation.platformGroupWordings.map(({ platformCodes, wordingText }) => (
              <span key={wordingText} className="flex flex-wrap items-center gap-1 text-ink-soft">
                {platformCodes.map((platformCode) => (
                  <PlatformLogo
                    key={platformCode}
                    platform={{
                      platformCode,
                      platformName: platformNameOf(platformCode, selectedPlatforms),
                    }}
                  />
                ))}
                {wordingText}
              </span>
            ))}
            {explanation.sometimesEmptyText && (
              <span className="text-warning">{explanation.sometimesEmptyText}</span>
            )}
          </li>
        ))}
      </ul>
    </ContentsFold>
  );
}
