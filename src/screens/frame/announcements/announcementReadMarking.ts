import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

type MarkAsRead = (announcementId: string) => Promise<ServerAnswer>;

/** The announcements that the seller closed, until the server knows it. */
export class AnnouncementReadMarking {
  readonly #waitingIds = new Set<string>();
  readonly #sendingIds = new Set<string>();

  close(announcementId: string, markAsRead: MarkAsRead): void {
    this.#waitingIds.add(announcementId);
    this.sendWaiting(markAsRead);
  }

  sendWaiting(markAsRead: MarkAsRead): void {
    for (const announcementId of this.#waitingIds) {
      if (!this.#sendingIds.has(announcementId)) void this.#send(announcementId, markAsRead);
    }
  }

  async #send(announcementId: string, markAsRead: MarkAsRead): Promise<void> {
    this.#sendingIds.add(announcementId);
    try {
      const answer = await markAsRead(announcementId);
      const isSentAgain = KINDS_SENT_AGAIN.has(answer.kind);
      if (!isSentAgain) this.#waitingIds.delete(announcementId);
      if (answer.kind !== ServerAnswerKind.DONE) {
        const { errorNumber } = noticeOfFailedAnswer(answer);
        console.error(
          `[screenFrame] ${errorNumber} お知らせ ${announcementId} の既読を送れなかった（${isSentAgain ? '次の読みで送り直す' : '送り直さない'}）`,
        );
      }
    } catch (failure) {
      console.error(
        `[screenFrame] お知らせ ${announcementId} の既読を送る口が投げた（約束は投げない。次の読みで送り直す）`,
        failure,
      );
    } finally {
      this.#sendingIds.delete(announcementId);
    }
  }
}

const KINDS_SENT_AGAIN: ReadonlySet<ServerAnswerKind> = new Set([
  ServerAnswerKind.NOT_REACHED,
  ServerAnswerKind.NOT_AUTHENTICATED,
  ServerAnswerKind.SELLER_NOT_REGISTERED,
  ServerAnswerKind.SERVER_MISTAKE,
]);
