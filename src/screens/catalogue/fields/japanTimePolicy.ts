import { japanCalendarMomentOf, twoDigits } from './japanCalendar.ts';

export enum JapanTimeReadingKind {
  READ = 'READ',
  EMPTY_FIELD = 'EMPTY_FIELD',
  UNREADABLE = 'UNREADABLE',
  NOT_FUTURE = 'NOT_FUTURE',
}

export type JapanTimeReading =
  | { readonly kind: JapanTimeReadingKind.READ; readonly time: Date }
  | { readonly kind: Exclude<JapanTimeReadingKind, JapanTimeReadingKind.READ> };

/** The value of a date-and-time input, such as 2026-03-05T09:00. */
export function japanTimeInputTextOf(moment: Date): string {
  const { year, month, day, hour, minute } = japanCalendarMomentOf(moment);
  return `${year}-${twoDigits(month)}-${twoDigits(day)}T${twoDigits(hour)}:${twoDigits(minute)}`;
}

/** Such as 2026年3月5日 09:00. */
export function japanTimeTextOf(moment: Date): string {
  const { year, month, day, hour, minute } = japanCalendarMomentOf(moment);
  return `${year}年${month}月${day}日 ${twoDigits(hour)}:${twoDigits(minute)}`;
}

/** Such as 3/5(木) 9:00, with the year in front when it isn't the current one. */
export function japanTimeWithWeekdayTextOf(moment: Date, now: Date): string {
  const { year, month, day } = japanCalendarMomentOf(moment);
  const weekday = '日月火水木金土'.charAt(new Date(Date.UTC(year, month - 1, day)).getUTCDay());
  return shortJapanTimeTextOf(moment, now).replace(' ', `(${weekday}) `);
}

/** Such as 3/5 9:00, with the year in front when it isn't the current one. */
export function shortJapanTimeTextOf(moment: Date, now: Date): string {
  const { year, month, day, hour, minute } = japanCalendarMomentOf(moment);
  const yearText = year === japanCalendarMomentOf(now).year ? '' : `${year}/`;
  return `${yearText}${month}/${day} ${hour}:${twoDigits(minute)}`;
}

export function japanTimeFieldLabelOf(label: string): string {
  return `${label}（日本時間）`;
}

export function readJapanTimeText(text: string, now: Date): JapanTimeReading {
  const typedText = text.trim();
  if (typedText === '') return { kind: JapanTimeReadingKind.EMPTY_FIELD };
  const [, minuteText = '', secondText = ':00'] =
    /^(\d{4}-\d{2}-\d{2}T\d{2}:\d{2})(:\d{2})?$/.exec(typedText) ?? [];
  const time = new Date(`${minuteText}${secondText}+09:00`);
  // A date that doesn't exist is no date at all or a later one (30 February is read as 2 March), so
  // it isn't written as it was typed. Only a typed year has zeros in front.
  if (japanTimeInputTextOf(time).padStart(minuteText.length, '0') !== minuteText) {
    return { kind: JapanTimeReadingKind.UNREADABLE };
  }
  return time > now
    ? { kind: JapanTimeReadingKind.READ, time }
    : { kind: JapanTimeReadingKind.NOT_FUTURE };
}
