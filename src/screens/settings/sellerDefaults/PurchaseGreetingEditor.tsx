import { useEffect, useId } from 'react';
import type { ReadValue, SaveAnswer } from '#screens/catalogue/saving/savedField.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { Textarea } from '#screens/kit/basics/Input.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useSavedField } from '#screens/kit/saving/useSavedField.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import { SettingsSurface } from '../SettingsSurface.tsx';
import { purchaseGreetingOfDraft, purchaseGreetingPlatformsTextOf } from '../sellerDefaults.ts';

type Greeting = string | null;

const FIELD_ID = 'purchase-greeting';

/** The message that a buyer gets once. */
export function PurchaseGreetingEditor({
  account,
  read,
  isSending,
  onSave,
}: {
  readonly account: SavingAccount;
  readonly read: ReadValue<Greeting>;
  readonly isSending: boolean;
  readonly onSave: (greeting: Greeting) => Promise<SaveAnswer>;
}) {
  const textId = useId();
  const { value, text, enterText, dropText, choose, unsavedNotice } = useSavedField<Greeting>({
    read,
    textOf: (greeting) => greeting ?? '',
    readText: (typedText) => ({ value: purchaseGreetingOfDraft(typedText) }),
    save: onSave,
    isSavedByButton: true,
    // Not the lane of the settings, in which the save itself takes its turn.
    place: { account, fieldId: FIELD_ID, lane: FIELD_ID },
  });
  const greeting = purchaseGreetingOfDraft(text);
  // After a lost answer the greeting from before waits to be saved as well.
  const isPending =
    account.hasTextAwaitingButton() && (greeting !== value || text === (value ?? ''));
  useReportUnsavedWork(UnsavedWorkKind.SETTINGS_INPUT, isPending);
  // Who leaves the page has agreed to lose the text.
  useEffect(() => () => account.dropTextsAwaitingButton(), [account]);
  const platformsText = purchaseGreetingPlatformsTextOf(useScreenDeclaredPlatforms());
  return (
    <SettingsSurface
      heading="購入のあいさつ"
      hint={`購入されたら、取引メッセージで 1 回だけ送る文です。空にして保存すると送りません。${platformsText ?? ''}`}
    >
      <Textarea
        id={textId}
        aria-label="購入のあいさつ"
        rows={3}
        value={text}
        disabled={isSending}
        // From now on no reading replaces the text.
        onFocus={() => enterText(text)}
        onChange={(event) => enterText(event.target.value)}
        onBlur={() => {
          if (!isPending) dropText();
        }}
      />
      <button
        type="button"
        aria-label="購入のあいさつを保存"
        disabled={!isPending || isSending}
        onClick={() => choose(greeting)}
        className={cn(buttonPrimaryClass, buttonSizeClass.medium, 'self-end')}
      >
        保存
      </button>
      {unsavedNotice && <ScreenNoticeLine notice={unsavedNotice} />}
    </SettingsSurface>
  );
}
