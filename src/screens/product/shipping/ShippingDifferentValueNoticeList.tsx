import { TriangleAlertIcon } from 'lucide-react';
import type { ShippingDifferentValueNotice } from '#screens/catalogue/product/shippingDifferenceNotices.ts';
import type { productShippingUnsetNoticeOf } from '#screens/catalogue/product/shippingValues.ts';
import { phraseWrappingTextClass } from '#screens/kit/basics/controlClasses.ts';
import { SettingValueText } from '#screens/kit/choiceFields/SettingValueText.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';

export function ShippingDifferentValueNoticeList({
  notices,
}: {
  readonly notices: readonly ShippingDifferentValueNotice[];
}) {
  if (notices.length === 0) return null;
  return (
    <ul className="flex flex-col gap-1.5 text-xs text-ink-soft">
      {notices.map((notice) => (
        <li key={notice.text} className="flex items-center gap-2">
          <PlatformLogo platform={notice} isDecorative />
          <span className={phraseWrappingTextClass}>
            <SettingValueText parts={notice.parts} />
          </span>
        </li>
      ))}
    </ul>
  );
}

/** Says what keeps the product from being listed. */
export function ShippingUnsetNoticeBlock({
  notice: { text, guideText },
}: {
  readonly notice: NonNullable<ReturnType<typeof productShippingUnsetNoticeOf>>;
}) {
  return (
    <div role="note" className="flex gap-2 rounded-lg bg-warning-ground px-3 py-2">
      <TriangleAlertIcon aria-hidden="true" className="mt-0.5 size-4 shrink-0 text-warning" />
      <div className={phraseWrappingTextClass}>
        <p className="text-sm font-medium">{text}</p>
        <p className="text-xs text-ink-soft">{guideText}</p>
      </div>
    </div>
  );
}
