/** What a screen fills into the texts for the seller; a name without an entry is missing. */
export type TextValues = Readonly<Partial<Record<TextValueName, string>>>;

type TextValueName =
  | 'platformName'
  | 'bandName'
  | 'fieldName'
  | 'checkName'
  | 'templateName'
  | 'operatingDeviceName'
  | 'journalLineRoleName'
  | 'settingFieldName'
  | 'taxSoftwareName'
  | 'maxCharacterCount';

/** In the order in which they are filled. */
export const PLACEHOLDER_BY_VALUE_NAME: Readonly<Record<TextValueName, string>> = {
  platformName: 'フリマの名前',
  bandName: '帯の名前',
  fieldName: '欄の名前',
  checkName: 'チェックの名前',
  templateName: '商品テンプレートの名前',
  operatingDeviceName: 'メイン PC の名前',
  journalLineRoleName: '行の役目',
  settingFieldName: '欄',
  taxSoftwareName: '申告ソフト',
  maxCharacterCount: '上限',
};

export const FALLBACK_WORD_BY_VALUE_NAME: Readonly<Record<TextValueName, string>> = {
  platformName: 'フリマ',
  bandName: '作業',
  fieldName: '項目',
  checkName: '項目',
  templateName: '',
  operatingDeviceName: 'ほかの PC',
  journalLineRoleName: '一部',
  settingFieldName: '名前',
  taxSoftwareName: '申告ソフト',
  maxCharacterCount: '決まった',
};

/** Without a value, the fallback word also takes the place of the brackets around its placeholder. */
export function withTextValues(text: string, values: TextValues): string {
  return VALUE_NAMES.reduce((filled, name) => {
    const placeholder = `{${PLACEHOLDER_BY_VALUE_NAME[name]}}`;
    const value = values[name];
    if (value !== undefined) return filled.replaceAll(placeholder, () => value);
    const fallbackWord = FALLBACK_WORD_BY_VALUE_NAME[name];
    return filled
      .replaceAll(`「${placeholder}」`, fallbackWord)
      .replaceAll(placeholder, fallbackWord);
  }, text);
}

const VALUE_NAMES = Object.keys(PLACEHOLDER_BY_VALUE_NAME) as TextValueName[]; // a record of exactly these
