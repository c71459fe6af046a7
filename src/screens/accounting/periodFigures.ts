import type { AccountingScreenQuery } from '#screens/catalogue/accounting/accountingScreenBody.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';

export type PeriodQuery = Pick<AccountingScreenQuery, 'dateKind' | 'periodFrom' | 'periodTo'>;

/** What the server told, with the question that it answers. */
export type PeriodFigures<Query, Body> = { readonly query: Query; readonly body: Body };

type LatestAnswer<Query, Body> = {
  readonly query: Query;
  /** Why this query has no figures. */
  readonly notice: CustomerNotice | null;
  /** Perhaps of an earlier query. */
  readonly figures: PeriodFigures<Query, Body> | null;
};

/** Reads the figures of the period that the seller asks for. Only the latest question counts. */
export class PeriodFiguresReading<Query extends PeriodQuery, Body> {
  readonly reading: RecordReading<LatestAnswer<Query, Body>>;
  #query: Query;

  constructor(firstQuery: Query, read: (query: Query) => Promise<ServerAnswer<Body>>) {
    this.#query = firstQuery;
    this.reading = new RecordReading(async () => {
      const query = this.#query;
      const answer = await read(query);
      const record =
        answer.kind === ServerAnswerKind.DONE
          ? { query, notice: null, figures: { query, body: answer.doneBody } }
          : {
              query,
              notice: noticeOfFailedAnswer(answer),
              figures: this.reading.latest().record?.figures ?? null,
            };
      return { isRead: true, record };
    });
  }

  readonly ask = (query: Query): Promise<void> => {
    this.#query = query;
    return this.reading.reread();
  };
}

export function isSamePeriod(one: PeriodQuery, other: PeriodQuery): boolean {
  return (
    one.dateKind === other.dateKind &&
    one.periodFrom === other.periodFrom &&
    one.periodTo === other.periodTo
  );
}

/** Figures are shown only under the period that they belong to. */
export function figuresInPeriod<Query extends PeriodQuery, Body>(
  latest: LatestAnswer<Query, Body> | null,
  query: PeriodQuery,
): Pick<LatestAnswer<Query, Body>, 'figures' | 'notice'> {
  return {
    figures: latest?.figures && isSamePeriod(latest.figures.query, query) ? latest.figures : null,
    notice: latest && isSamePeriod(latest.query, query) ? latest.notice : null,
  };
}
