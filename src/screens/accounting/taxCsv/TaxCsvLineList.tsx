import { RotateCcwIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import type {
  DescriptionPreviews,
  TaxCsvDraft,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import { JournalLineRole } from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import {
  SummaryOpeningKind,
  SummaryPlacement,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { useSummaryLineFrameLook } from '#screens/kit/summaryLines/summaryLineFrameLook.tsx';
import type { PayoutPlatform } from './payoutFeeDescription.ts';
import { payoutFeeLineSummaryOf } from './payoutFeeLine.ts';
import { SubAccountTemplateText } from './SubAccountTemplateText.tsx';
import { REGISTERED_NAMES_PAGE, type TaxCsvPage } from './taxCsvLinePageContext.ts';
import {
  defaultFormNoticeOf,
  type JournalLineSummary,
  journalLineSummaryOf,
  registeredNamesSummaryOf,
} from './taxCsvSettingTexts.ts';

type TaxCsvLineListInputs = {
  readonly settings: TaxCsvSettings;
  readonly draft: TaxCsvDraft;
  readonly previews: DescriptionPreviews | null;
  readonly payoutFees: {
    /** Null while it isn't read. */
    readonly includesPayoutFees: boolean | null;
    readonly payoutPlatforms: readonly PayoutPlatform[];
  };
  readonly currentPage: TaxCsvPage | null;
  readonly onOpenPage: (page: TaxCsvPage) => void;
  readonly onReset: () => void;
};

/** Everything that the window edits, each with what it is set to. */
export function TaxCsvLineList({
  settings,
  draft,
  previews,
  payoutFees,
  currentPage,
  onOpenPage,
  onReset,
}: TaxCsvLineListInputs) {
  const { taxSoftware } = settings;
  const defaultFormNotice = defaultFormNoticeOf(settings);
  const lineOf = (summary: JournalLineSummary) => (
    <JournalLine
      key={summary.journalLineRole}
      summary={summary}
      isCurrent={summary.journalLineRole === currentPage}
      onOpenPage={onOpenPage}
    />
  );
  return (
    // Alone in a narrow window, the list marks no line: nothing is open.
    <div className="flex flex-col gap-4 px-1 pb-4 @max-pane/list-with-opened:**:aria-[current=true]:bg-white">
      <p className="text-xs text-ink-faint">
        CSV
        に出力する行と、行ごとの勘定科目・摘要の書式を設定します。すべてのフリマで共通の設定です。
      </p>
      {defaultFormNotice && (
        <p className="rounded-lg bg-fill px-3 py-2 text-xs text-ink-soft">{defaultFormNotice}</p>
      )}
      <Group heading="出力する行">
        {draft.lines.map((line, index) =>
          lineOf(
            journalLineSummaryOf(
              line,
              previews?.samplesByTemplate[index]?.[0] ?? null,
              taxSoftware,
            ),
          ),
        )}
      </Group>
      {settings.hasReceivableLine && (
        <Group heading="売掛金の行（常に出力）" listLabel="売掛金の行">
          {lineOf(
            journalLineSummaryOf(
              {
                ...draft.receivableLine,
                journalLineRole: JournalLineRole.RECEIVABLE,
                isOutput: true,
                descriptionTemplate: '',
                nameChoices: [],
              },
              null,
              taxSoftware,
            ),
          )}
        </Group>
      )}
      {settings.hasPayoutFeeLine && draft.payoutFeeLine && (
        <Group heading="振込手数料の行">
          {lineOf(payoutFeeLineSummaryOf(draft.payoutFeeLine, { ...payoutFees, taxSoftware }))}
        </Group>
      )}
      <Group heading="よく使う名前">
        <SummaryLine
          opening={{
            kind: SummaryOpeningKind.PRESS,
            onPress: () => onOpenPage(REGISTERED_NAMES_PAGE),
          }}
          label="登録した名前"
          summary={registeredNamesSummaryOf(settings.registeredNames, settings.nameKinds)}
          summaryPlacement={SummaryPlacement.BELOW_LABEL_TWO_LINES}
          isCurrent={currentPage === REGISTERED_NAMES_PAGE}
        />
      </Group>
      <Group heading="そのほかの操作">
        <ResetLine onReset={onReset} />
      </Group>
    </div>
  );
}

function Group({
  heading,
  listLabel = heading,
  children,
}: {
  readonly heading: string;
  readonly listLabel?: string;
  readonly children: ReactNode;
}) {
  return (
    <div className="flex flex-col gap-1.5">
      <h3 className="text-xs font-semibold text-ink-soft">{heading}</h3>
      <SummaryLineList listLabel={listLabel}>{children}</SummaryLineList>
    </div>
  );
}

function JournalLine({
  summary: { journalLineRole, lineName, statusText, ledgerAccountName, subAccountParts, ...texts },
  isCurrent,
  onOpenPage,
}: {
  readonly summary: JournalLineSummary;
  readonly isCurrent: boolean;
  readonly onOpenPage: (page: TaxCsvPage) => void;
}) {
  const isOutput = statusText === null;
  return (
    <SummaryLine
      opening={{
        kind: SummaryOpeningKind.PRESS,
        onPress: () => {
          if (journalLineRole !== JournalLineRole.OPTION_FEE) onOpenPage(journalLineRole);
        },
      }}
      isCurrent={isCurrent}
      label={
        <span className={isOutput ? 'font-semibold' : 'font-normal text-ink-faint'}>
          {lineName}
        </span>
      }
      description={
        <span className="flex flex-col gap-0.5">
          <span className={cn('wrap-anywhere', isOutput && 'text-ink-soft')}>
            {statusText ?? ledgerAccountName}
            {subAccountParts.length > 0 && (
              <>
                （補助科目 <SubAccountTemplateText parts={subAccountParts} />）
              </>
            )}
          </span>
          {texts.descriptionText !== null && (
            <span className="line-clamp-1 wrap-anywhere">{texts.descriptionText}</span>
          )}
        </span>
      }
    />
  );
}

function ResetLine({ onReset }: { readonly onReset: () => void }) {
  const { lineItemClass, linePressableClass } = useSummaryLineFrameLook();
  return (
    <li className={lineItemClass}>
      <button type="button" onClick={onReset} className={linePressableClass}>
        <RotateCcwIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />
        既定の形式に戻す
      </button>
    </li>
  );
}
