import { SummaryTone } from '#screens/catalogue/lists/summaryLinePolicy.ts';

/** Where the value of a listing's setting comes from. */
export enum SettingValueOrigin {
  CHOSEN_HERE = 'CHOSEN_HERE',
  PRODUCT_COMMON_SETTINGS = 'PRODUCT_COMMON_SETTINGS',
  SELLER_DEFAULTS = 'SELLER_DEFAULTS',
  SELLER_COMMON_DEFAULT = 'SELLER_COMMON_DEFAULT',
  LISTED_PAGE = 'LISTED_PAGE',
  CATEGORY_STANDARD = 'CATEGORY_STANDARD',
  NOT_DECIDED = 'NOT_DECIDED',
}

export enum SettingValueTextPartTone {
  PLAIN = 'PLAIN',
  /** A value chosen here. */
  CHOSEN = 'CHOSEN',
  /** Where a value comes from. */
  ORIGIN_NOTE = 'ORIGIN_NOTE',
  /** Something that the seller must settle. */
  ATTENTION = 'ATTENTION',
}

export type SettingValueTextPart = {
  readonly text: string;
  readonly tone: SettingValueTextPartTone;
};

export type SettingValueWithOrigin = {
  /** Null when the value has no text of its own. */
  readonly valueText: string | null;
  readonly origin: SettingValueOrigin;
};

export type LabelledSettingValue = {
  readonly settingLabel: string;
  readonly valueWithOrigin: SettingValueWithOrigin;
};

export type SettingValuesSummary = {
  readonly parts: readonly SettingValueTextPart[];
  readonly text: string;
  readonly tone: SummaryTone.PLAIN | SummaryTone.ATTENTION;
};

export function settingValuePartsOf(
  value: SettingValueWithOrigin,
): readonly SettingValueTextPart[] {
  const { valueText, origin } = value;
  if (isUndecided(value)) return [attentionPart(UNSET_TEXT)];
  if (origin === SettingValueOrigin.CHOSEN_HERE) {
    return [{ text: valueText ?? '', tone: SettingValueTextPartTone.CHOSEN }];
  }
  return valueText === null
    ? [originNotePart(WORD_BY_ORIGIN[origin])]
    : [plainPart(valueText), originNotePart(inBrackets(WORD_BY_ORIGIN[origin]))];
}

export function settingValueTextOf(value: SettingValueWithOrigin): string {
  return joinedTextOf(settingValuePartsOf(value));
}

export function settingChoiceLabelOf(value: SettingValueWithOrigin): {
  readonly label: string;
  readonly labelParts: readonly SettingValueTextPart[];
} {
  return { label: settingValueTextOf(value), labelParts: settingValuePartsOf(value) };
}

/** A summary doesn't stress values. */
export function summaryTonePartsOf(
  parts: readonly SettingValueTextPart[],
): readonly SettingValueTextPart[] {
  return parts.map((part) =>
    part.tone === SettingValueTextPartTone.CHOSEN ? plainPart(part.text) : part,
  );
}

export function settingValuesSummaryOf(
  settings: readonly LabelledSettingValue[],
): SettingValuesSummary {
  const undecidedLabels = settings
    .filter((setting) => isUndecided(setting.valueWithOrigin))
    .map((setting) => setting.settingLabel);
  const parts =
    undecidedLabels.length > 0
      ? [attentionPart(`${undecidedLabels.join(SEPARATOR)}が${UNSET_TEXT}`)]
      : decidedValuesPartsOf(settings.map((setting) => setting.valueWithOrigin));
  return {
    parts,
    text: joinedTextOf(parts),
    tone: undecidedLabels.length > 0 ? SummaryTone.ATTENTION : SummaryTone.PLAIN,
  };
}

export function restoringDefaultChoiceTextOf(defaultValue: SettingValueWithOrigin): string {
  const valueText = isUndecided(defaultValue) ? UNSET_TEXT : defaultValue.valueText;
  return `既定に戻す${valueText === null ? '' : inBrackets(valueText)}`;
}

const UNSET_TEXT = '未設定';
const SEPARATOR = '・';

const WORD_BY_ORIGIN: Readonly<Record<SettingValueOrigin, string>> = {
  [SettingValueOrigin.CHOSEN_HERE]: '',
  [SettingValueOrigin.PRODUCT_COMMON_SETTINGS]: '共通設定',
  [SettingValueOrigin.SELLER_DEFAULTS]: '既定',
  [SettingValueOrigin.SELLER_COMMON_DEFAULT]: '共通の既定',
  [SettingValueOrigin.LISTED_PAGE]: '出品中のページ',
  [SettingValueOrigin.CATEGORY_STANDARD]: '標準',
  [SettingValueOrigin.NOT_DECIDED]: '',
};

function isUndecided({ valueText, origin }: SettingValueWithOrigin): boolean {
  return (
    origin === SettingValueOrigin.NOT_DECIDED ||
    (origin === SettingValueOrigin.CHOSEN_HERE && valueText === null)
  );
}

function decidedValuesPartsOf(
  values: readonly SettingValueWithOrigin[],
): readonly SettingValueTextPart[] {
  const isChosenHere = (value: SettingValueWithOrigin) =>
    value.origin === SettingValueOrigin.CHOSEN_HERE;
  const otherValues = values.filter((value) => !isChosenHere(value));
  const [origin, ...furtherOrigins] = new Set(otherValues.map((value) => value.origin));
  if (origin === undefined || furtherOrigins.length > 0) {
    return values.flatMap((value, index) => [
      ...(index > 0 ? [plainPart(SEPARATOR)] : []),
      ...summaryTonePartsOf(settingValuePartsOf(value)),
    ]);
  }

  // One origin for all values not chosen here is named only once.
  const originWord = WORD_BY_ORIGIN[origin];
  const chosenTexts = valueTextsOf(values.filter(isChosenHere));
  const otherTexts = valueTextsOf(otherValues).join(SEPARATOR);
  if (chosenTexts.length > 0) {
    return [
      plainPart([...chosenTexts, `ほかは${originWord}`].join(SEPARATOR)),
      ...(otherTexts ? [originNotePart(inBrackets(otherTexts))] : []),
    ];
  }
  return otherTexts
    ? [plainPart(otherTexts), originNotePart(inBrackets(originWord))]
    : [originNotePart(originWord)];
}

function valueTextsOf(values: readonly SettingValueWithOrigin[]): readonly string[] {
  return values.flatMap(({ valueText }) => (valueText === null ? [] : [valueText]));
}

function joinedTextOf(parts: readonly SettingValueTextPart[]): string {
  return parts.map((part) => part.text).join('');
}

function inBrackets(text: string): string {
  return `（${text}）`;
}

function plainPart(text: string): SettingValueTextPart {
  return { text, tone: SettingValueTextPartTone.PLAIN };
}

function originNotePart(text: string): SettingValueTextPart {
  return { text, tone: SettingValueTextPartTone.ORIGIN_NOTE };
}

function attentionPart(text: string): SettingValueTextPart {
  return { text, tone: SettingValueTextPartTone.ATTENTION };
}
