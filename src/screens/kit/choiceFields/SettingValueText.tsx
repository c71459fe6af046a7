import {
  type SettingValueTextPart,
  SettingValueTextPartTone,
} from '#screens/catalogue/choices/settingValueText.ts';
import { cn } from '#screens/kit/basics/cn.ts';

type SettingValueTextInputs = { readonly parts: readonly SettingValueTextPart[] };

export function SettingValueText({ parts }: SettingValueTextInputs) {
  return parts.map(({ text, tone }, position) => (
    <span
      // biome-ignore lint/suspicious/noArrayIndexKey: the same part may stand twice in a value
      key={position}
      data-value-part-tone={tone}
      className={CLASS_OF_TONE[tone]}
    >
      {text}
    </span>
  ));
}

/** On one line. A long value is cut, but never the note that tells where it comes from. */
export function TruncatingSettingValueText({
  parts,
  keepsTextEnd = false,
}: SettingValueTextInputs & {
  /** Cuts the beginning, for a text that tells most at its end, such as a category path. */
  readonly keepsTextEnd?: boolean;
}) {
  return (
    <span className="flex min-w-0 max-w-full">
      <span
        data-truncated-text=""
        className={cn('min-w-0 truncate', keepsTextEnd && 'text-left [direction:rtl]')}
      >
        <bdi dir="ltr">
          <SettingValueText parts={parts.filter((part) => !isOriginNote(part))} />
        </bdi>
      </span>
      <span className="shrink-0 whitespace-nowrap">
        <SettingValueText parts={parts.filter(isOriginNote)} />
      </span>
    </span>
  );
}

export function isOriginNote({ tone }: SettingValueTextPart): boolean {
  return tone === SettingValueTextPartTone.ORIGIN_NOTE;
}

const CLASS_OF_TONE: Readonly<Record<SettingValueTextPartTone, string>> = {
  [SettingValueTextPartTone.PLAIN]: '',
  [SettingValueTextPartTone.CHOSEN]: 'font-semibold text-ink',
  [SettingValueTextPartTone.ORIGIN_NOTE]: 'font-normal text-ink-faint',
  [SettingValueTextPartTone.ATTENTION]: 'font-semibold text-warning',
};
