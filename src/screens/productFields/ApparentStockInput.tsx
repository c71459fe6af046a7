import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { isFieldLeftBySeller, leaveFieldByEnter } from '#screens/kit/basics/pressRules.ts';
import { useInputNotice } from '#screens/kit/fields/useInputNotice.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { type FieldSaveAnswer, useSavedField } from '#screens/kit/saving/useSavedField.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { ApparentStockChangeKind, decideApparentStockChange } from './variationLines.ts';

const LABEL = '見かけの在庫';

/** How many pieces the marketplaces see. Empty, they follow the stock. */
export function ApparentStockInput({
  readQuantity,
  onChange,
  variationName,
  readRevision = 0,
  savingPlace,
}: {
  readonly readQuantity: number | null;
  readonly onChange: (quantity: number | null) => FieldSaveAnswer;
  /** Without one, the field stands alone and shows its label. */
  readonly variationName?: string;
  /** Changes with every read, also with one that gave the same quantity. */
  readonly readRevision?: number;
  readonly savingPlace?: SavingPlace;
}) {
  const { inputNotice, setRefusal } = useInputNotice();
  const { text, enterText, leave, unsavedNotice } = useSavedField<number | null>({
    read: { value: readQuantity, readingNumber: readRevision },
    textOf: (quantity) => String(quantity ?? ''),
    readText: (enteredText, applyingQuantity) => {
      const decision = decideApparentStockChange({
        readApparentStockQuantity: applyingQuantity,
        enteredText,
        isLeavingWindow: false,
      });
      const isRefused = decision.kind === ApparentStockChangeKind.REFUSED_INPUT;
      setRefusal(isRefused ? decision.errorDescription : null);
      if (isRefused) return null;
      return {
        value:
          decision.kind === ApparentStockChangeKind.CHANGE_APPARENT_STOCK
            ? decision.apparentStockQuantity
            : applyingQuantity,
      };
    },
    save: (quantity) => onChange(quantity),
    place: savingPlace,
  });
  const notice = inputNotice ?? unsavedNotice;
  return (
    <div className="flex min-w-0 flex-col gap-1">
      {variationName === undefined && (
        <span className="flex items-center gap-1">
          <span aria-hidden="true" className={fieldLabelClass}>
            {LABEL}
          </span>
          <ApparentStockHint />
        </span>
      )}
      <Input
        inputMode="numeric"
        autoComplete="off"
        aria-label={variationName === undefined ? LABEL : `${variationName}の${LABEL}`}
        aria-invalid={inputNotice !== null}
        value={text}
        onFocus={() => enterText(text)}
        onChange={(event) => enterText(event.target.value)}
        onKeyDown={leaveFieldByEnter}
        onBlur={(event) => {
          if (isFieldLeftBySeller(event)) leave();
        }}
        className="w-24 text-right tabular-nums"
      />
      {notice && <ScreenNoticeLine notice={notice} />}
    </div>
  );
}

export function ApparentStockHint({ className }: { readonly className?: string }) {
  return (
    <InfoHint label={LABEL} className={className}>
      フリマに見せる在庫の数です（在庫より多くは見せません）。メルカリShops
      の数量はこの数にし、ほかのフリマには 1 以上なら 1
      件ずつ出します。入れなければ、在庫に合わせて出します。出すフリマごとの数を決めたいときは、詳細設定を使います。
    </InfoHint>
  );
}
