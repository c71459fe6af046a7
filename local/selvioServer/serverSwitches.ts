/** What a test or a developer changes while the server runs. */
export type ServerSwitches = {
  accessTokenLifeSeconds: number;
  /**
   * Null as for sellers. With a long pause, a test sees what comes at once, and not with the next confirmation.
   */
  secondsBetweenConfirmations: number | null;
  /** Null where the server names no version of its interface. */
  contractVersion: string | null;
  /** Every answer is then 426 with this body. */
  updateRequired: { readonly min_version?: string; readonly download_url?: string } | null;
  isUnderMaintenance: boolean;
  /** Answers 200 with a page of text, as something in front of the server may. */
  answersNonsense: boolean;
  /** An answer waits for this: slow with a timer, silent with a promise that stays open. */
  beforeAnswer: (request: string) => Promise<void> | void;
  /** The server has done what it was asked, and the line goes down before its answer. */
  isAnswerLost: (request: string) => boolean;
};

export function newServerSwitches(): ServerSwitches {
  return {
    accessTokenLifeSeconds: 3600,
    secondsBetweenConfirmations: null,
    contractVersion: '1.0.0',
    updateRequired: null,
    isUnderMaintenance: false,
    answersNonsense: false,
    beforeAnswer: () => undefined,
    isAnswerLost: () => false,
  };
}
