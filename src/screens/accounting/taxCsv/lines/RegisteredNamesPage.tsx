import { Trash2Icon } from 'lucide-react';
import { registeredNameGroupsOf } from '#screens/catalogue/accounting/registeredNames.ts';
import type {
  RegisteredTaxCsvName,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import { buttonQuietDangerClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';

/** New names are registered where a line chooses one. */
export function RegisteredNamesPage({
  settings: { registeredNames, nameKinds },
  isSending,
  onDelete,
}: {
  readonly settings: TaxCsvSettings;
  readonly isSending: boolean;
  readonly onDelete: (registered: RegisteredTaxCsvName) => void;
}) {
  const groups = registeredNameGroupsOf(registeredNames, nameKinds);
  return (
    <>
      <p className="text-sm leading-6 text-ink-soft">
        使わなくなった名前を削除できます。新しい名前は、行の設定の選ぶ所で「新しく登録」から登録します。
      </p>
      {groups.length === 0 && <p className="text-sm text-ink-faint">登録した名前はありません</p>}
      {groups.map(({ nameKind, kindName, nameLines }) => (
        <section key={nameKind} aria-label={kindName} className="flex flex-col gap-1.5">
          <h4 className="text-xs font-semibold text-ink-soft">{kindName}</h4>
          <ul className={cn(surfaceClass, 'divide-y divide-line')}>
            {nameLines.map(({ name, inUseText }) => (
              <li key={name} className="flex min-h-12 items-center gap-3 py-1.5 pr-1.5 pl-3">
                <span className="flex min-w-0 flex-1 flex-col">
                  <span className="text-sm wrap-anywhere">{name}</span>
                  {inUseText && <span className="text-xs text-ink-faint">{inUseText}</span>}
                </span>
                <button
                  type="button"
                  aria-label={`「${name}」を削除`}
                  disabled={isSending}
                  onClick={() => {
                    const registered = registeredNames.find(
                      (one) => one.nameKind === nameKind && one.name === name,
                    );
                    if (registered) onDelete(registered);
                  }}
                  className={buttonQuietDangerClass}
                >
                  <Trash2Icon aria-hidden="true" />
                </button>
              </li>
            ))}
          </ul>
        </section>
      ))}
    </>
  );
}
