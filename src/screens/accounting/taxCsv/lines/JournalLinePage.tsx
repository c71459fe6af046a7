import type { JournalLineRole } from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { OnOffToggle } from '#screens/kit/basics/OnOffToggle.tsx';
import { hasOmittedDescriptionField } from '../descriptionSamples.ts';
import type { TaxCsvLinePageContext } from '../taxCsvLinePageContext.ts';
import { draftWithLineChanged } from '../taxCsvSettingDraftPolicy.ts';
import { DescriptionFieldExplanations } from './DescriptionFieldExplanations.tsx';
import { DescriptionSamples } from './DescriptionSamples.tsx';
import { JournalLineFields } from './JournalLineFields.tsx';

/** A line that can be left out of the file. */
export function JournalLinePage({
  context,
  journalLineRole,
}: {
  readonly context: TaxCsvLinePageContext;
  readonly journalLineRole: JournalLineRole;
}) {
  const { settings, draft, previews, selectedPlatforms } = context;
  const lineIndex = draft.lines.findIndex((one) => one.journalLineRole === journalLineRole);
  const line = draft.lines[lineIndex];
  if (!line) return null;

  const samples = previews?.samplesByTemplate[lineIndex] ?? [];
  return (
    <>
      <div className={cn(surfaceClass, 'px-3')}>
        <OnOffToggle
          label="CSV に出力する"
          description="オフにすると、この行は CSV に出力しません。金額をほかの行に加算することもありません。"
          isOn={line.isOutput}
          isSending={context.isSending}
          onToggle={(isOutput) =>
            context.changeDraft((current) =>
              draftWithLineChanged(current, journalLineRole, { isOutput }),
            )
          }
        />
      </div>
      {line.isOutput ? (
        <>
          <JournalLineFields
            context={context}
            line={line}
            descriptionFields={settings.descriptionFields}
            hasOmittedField={hasOmittedDescriptionField(samples)}
          />
          <DescriptionFieldExplanations
            descriptionFields={settings.descriptionFields}
            samples={previews?.samplesByTemplate[0] ?? samples}
            selectedPlatforms={selectedPlatforms}
          />
          <DescriptionSamples
            samples={samples}
            descriptionMaxLength={previews?.descriptionMaxLength ?? settings.descriptionMaxLength}
            taxSoftware={settings.taxSoftware}
            selectedPlatforms={selectedPlatforms}
          />
        </>
      ) : (
        <p className="text-sm leading-6 text-ink-soft">
          出力する行にすると、勘定科目と摘要の書式を設定できます。
        </p>
      )}
    </>
  );
}
