import { readMarksOf } from '#screens/catalogue/trades/readMarks.ts';
import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import type { ReadMarksMemory } from './platformMessagesScreenPorts.ts';

const READ_MARKS_STORAGE_NAME = 'selvio.platformMessages.readMarks';

export function createLocalReadMarks(): ReadMarksMemory {
  const listeners = new ChangeListeners('[platformMessagesScreen] 読んだ印の聞き手が投げた');
  return {
    readReadMarks: () => readMarksOf(parsedJsonOf(sellerStorage.getItem(READ_MARKS_STORAGE_NAME))),
    keepReadMarks: (readMarks) => {
      try {
        sellerStorage.setItem(READ_MARKS_STORAGE_NAME, JSON.stringify(readMarks));
      } catch (failure) {
        console.warn(
          '[platformMessagesScreen] 読んだ印を残せなかった（次に開いたときは未読の印に戻る）',
          failure,
        );
      }
      listeners.tellAll();
    },
    listenForReadMarks: (tell) => listeners.add(tell),
  };
}
