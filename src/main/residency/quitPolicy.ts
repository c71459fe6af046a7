export enum QuitCause {
  SELLER = 'SELLER',
  /** The system shuts down or logs the user out. */
  SESSION_END = 'SESSION_END',
  UPDATE_INSTALL = 'UPDATE_INSTALL',
  /** The update library quits Selvio, although its installer did not start. */
  FAILED_INSTALL = 'FAILED_INSTALL',
}

export enum QuitPhase {
  NOT_BEGUN = 'NOT_BEGUN',
  ASKING = 'ASKING',
  /** The seller has confirmed, and is asked once more only if something typed can't be saved. */
  SAVING = 'SAVING',
  STOPPING = 'STOPPING',
  ALLOWED = 'ALLOWED',
}

export enum QuitStep {
  ASK_SELLER = 'ASK_SELLER',
  /** Brings the open question to the front, as other windows may cover it. */
  SHOW_QUESTION = 'SHOW_QUESTION',
  STOP_EXECUTOR = 'STOP_EXECUTOR',
  QUIT = 'QUIT',
  /** What has begun goes on, and nothing new begins. */
  WAIT = 'WAIT',
}

export function decideQuitStep(phase: QuitPhase, cause: QuitCause): QuitStep {
  if (phase === QuitPhase.ALLOWED) return QuitStep.QUIT;
  switch (cause) {
    case QuitCause.UPDATE_INSTALL:
      return QuitStep.QUIT;
    case QuitCause.FAILED_INSTALL:
      return QuitStep.WAIT;
    case QuitCause.SESSION_END:
      return phase === QuitPhase.STOPPING ? QuitStep.WAIT : QuitStep.STOP_EXECUTOR;
    case QuitCause.SELLER:
      if (phase === QuitPhase.NOT_BEGUN) return QuitStep.ASK_SELLER;
      return phase === QuitPhase.ASKING ? QuitStep.SHOW_QUESTION : QuitStep.WAIT;
  }
}

const PHOTO_POSTING_STOPS_TEXT = '途中の写真の投稿が止まります。';

export type QuitConfirmation = {
  readonly message: string;
  readonly detail: string;
  readonly quitButton: string;
  readonly cancelButton: string;
};

export function quitConfirmationOf(work: {
  readonly isBulkOperationInProgress: boolean;
  readonly isPhotoPostingInProgress: boolean;
}): QuitConfirmation {
  return {
    message: '終了すると、売れた商品をほかのフリマから取り下げられなくなります。',
    detail: [
      ...(work.isBulkOperationInProgress ? ['途中の一括操作が止まります。'] : []),
      ...(work.isPhotoPostingInProgress ? [PHOTO_POSTING_STOPS_TEXT] : []),
    ].join('\n'),
    quitButton: '終了する',
    cancelButton: 'キャンセル',
  };
}

export const UNSAVED_CHANGES_BEFORE_QUIT: QuitConfirmation = {
  message: '保存していない変更があります',
  detail: '終了すると、入力した内容は消えます。',
  quitButton: '終了する',
  cancelButton: 'キャンセル',
};

export const UNSAVED_CHANGES_BEFORE_UPDATE: QuitConfirmation = {
  ...UNSAVED_CHANGES_BEFORE_QUIT,
  detail: '更新のために再起動すると、入力した内容は消えます。',
  quitButton: '再起動する',
};

export const PHOTO_POSTING_BEFORE_UPDATE: QuitConfirmation = {
  message: '再起動して更新しますか？',
  detail: PHOTO_POSTING_STOPS_TEXT,
  quitButton: '再起動する',
  cancelButton: 'キャンセル',
};
