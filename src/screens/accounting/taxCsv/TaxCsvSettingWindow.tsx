import { ChevronLeftIcon } from 'lucide-react';
import type { RegisteredTaxCsvName } from '#screens/catalogue/accounting/taxCsvSettings.ts';
import { JournalLineRole } from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import {
  BackToListButton,
  ListWithOpened,
  ListWithOpenedPlacement,
} from '#screens/kit/layouts/ListWithOpened.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { OperationWindow, OperationWindowActions } from '#screens/kit/windows/OperationWindow.tsx';
import {
  OperationWindowWidth,
  WindowHeight,
  WindowInitialFocus,
} from '#screens/kit/windows/windowLooks.ts';
import { WindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import { JournalLinePage } from './lines/JournalLinePage.tsx';
import { PayoutFeeLinePage } from './lines/PayoutFeeLinePage.tsx';
import { ReceivableLinePage } from './lines/ReceivableLinePage.tsx';
import { RegisteredNamesPage } from './lines/RegisteredNamesPage.tsx';
import { payoutPlatformsOf } from './payoutFeeDescription.ts';
import { TaxCsvLineList } from './TaxCsvLineList.tsx';
import {
  REGISTERED_NAMES_PAGE,
  type TaxCsvLinePageContext,
  type TaxCsvPage,
} from './taxCsvLinePageContext.ts';
import {
  journalLinePageTitleOf,
  SETTING_LINE_READING_SUMMARY,
  taxCsvSettingWindowTitleOf,
} from './taxCsvSettingTexts.ts';
import {
  type TaxCsvSettingWindowInputs,
  useTaxCsvSettingWindow,
} from './useTaxCsvSettingWindow.ts';

/** Open for as long as it is mounted. */
export function TaxCsvSettingWindow(inputs: TaxCsvSettingWindowInputs) {
  const editing = useTaxCsvSettingWindow(inputs);
  const { settings, draft, openedPage, setOpenedPage, windowNotice, isSending } = editing;
  const { selectedPlatforms, includesPayoutFeesInAccounting } = inputs;
  const isPhoneWidth = useIsPhoneWidth();
  const pageAlone = isPhoneWidth ? openedPage : null;
  const shownPage = openedPage ?? JournalLineRole.SALES;
  const closePage = () => setOpenedPage(null);
  const windowTitle = settings
    ? taxCsvSettingWindowTitleOf(settings.taxSoftware)
    : 'CSV の科目と摘要';
  return (
    <OperationWindow
      isOpen
      onClose={editing.requestClose}
      title={pageAlone ? pageTitleOf(pageAlone) : windowTitle}
      titleLeading={pageAlone && <BackButton onBack={closePage} />}
      centerWindowWidth={OperationWindowWidth.WIDE}
      windowHeight={WindowHeight.FIXED_TALL}
      initialFocus={WindowInitialFocus.TITLE}
    >
      <WindowClosingHold isSending={isSending} />
      <form
        className="flex h-full flex-col *:data-window-action-row:mt-0"
        onSubmit={(event) => {
          event.preventDefault();
          void editing.save();
        }}
      >
        {settings && draft ? (
          // The panes clip, and the ring of a focused field needs room.
          <div className="-mx-1 flex min-h-0 flex-1 flex-col">
            <ListWithOpened
              placement={ListWithOpenedPlacement.WINDOW}
              isOpened={openedPage !== null}
              list={
                <TaxCsvLineList
                  settings={settings}
                  draft={draft}
                  previews={editing.previews}
                  payoutFees={{
                    includesPayoutFees: includesPayoutFeesInAccounting,
                    payoutPlatforms: payoutPlatformsOf(selectedPlatforms),
                  }}
                  currentPage={isPhoneWidth ? openedPage : shownPage}
                  onOpenPage={setOpenedPage}
                  onReset={editing.reset}
                />
              }
              opened={
                <div className="flex flex-col gap-4 px-1 pb-4">
                  {!isPhoneWidth && (
                    <div className="flex items-center gap-1">
                      <BackToListButton className="-ml-2" onBack={closePage} />
                      <h3 className="text-sm font-semibold">{pageTitleOf(shownPage)}</h3>
                    </div>
                  )}
                  <Page
                    key={shownPage}
                    page={shownPage}
                    context={{
                      ...editing,
                      settings,
                      draft,
                      selectedPlatforms,
                      includesPayoutFeesInAccounting,
                    }}
                    onDeleteName={editing.deleteRegisteredName}
                  />
                </div>
              }
            />
          </div>
        ) : (
          !windowNotice && (
            <p role="status" className="flex-1 text-sm text-ink-faint">
              {SETTING_LINE_READING_SUMMARY}
            </p>
          )
        )}
        {windowNotice && (
          <div className={cn('py-3', !draft && 'flex-1')}>
            <ScreenNoticeLine notice={windowNotice} />
          </div>
        )}
        {pageAlone !== REGISTERED_NAMES_PAGE && (
          <OperationWindowActions
            confirmLabel="保存"
            isConfirmable={settings !== null && draft !== null && editing.saveBlockReason === null}
            unconfirmableReason={editing.saveBlockReason ?? undefined}
            isSending={isSending}
            onCancel={editing.requestClose}
          />
        )}
      </form>
    </OperationWindow>
  );
}

function pageTitleOf(page: TaxCsvPage): string {
  return page === REGISTERED_NAMES_PAGE ? '登録した名前' : journalLinePageTitleOf(page);
}

function Page({
  page,
  context,
  onDeleteName,
}: {
  readonly page: TaxCsvPage;
  readonly context: TaxCsvLinePageContext;
  readonly onDeleteName: (registered: RegisteredTaxCsvName) => void;
}) {
  switch (page) {
    case REGISTERED_NAMES_PAGE:
      return (
        <RegisteredNamesPage
          settings={context.settings}
          isSending={context.isSending}
          onDelete={onDeleteName}
        />
      );
    case JournalLineRole.RECEIVABLE:
      return <ReceivableLinePage context={context} />;
    case JournalLineRole.PAYOUT_FEE:
      return <PayoutFeeLinePage context={context} />;
    case JournalLineRole.SALES:
    case JournalLineRole.FEE:
    case JournalLineRole.SHIPPING:
    case JournalLineRole.DONATION:
      return <JournalLinePage context={context} journalLineRole={page} />;
  }
}

/** In the title of the sheet, where the page stands alone. */
function BackButton({ onBack }: { readonly onBack: () => void }) {
  return (
    <button
      type="button"
      aria-label="一覧に戻る"
      onClick={onBack}
      className={cn(buttonQuietClass, '-mx-2 -my-2.5')}
    >
      <ChevronLeftIcon aria-hidden="true" />
    </button>
  );
}
