import {
  APP_METRICS_GUIDE,
  PROGRAMMING_MISTAKE_GUIDE,
} from '#executor/jobs/errors/jobCustomerGuides.ts';
import { ErrorCategory, type ErrorNumberEntry } from '#shared/errors/numberedError.ts';

/** Errors of `UNDELIVERED_REPORT` are never thrown, but counted where metrics get lost. */
export const AppMetricsJobErrorNumber = {
  STORED_APP_METRICS_OUTBOX_PART_NOT_IN_SHAPE: {
    number: 'E-JOB-170',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened: '端末に保存した計測の送信待ちに、形の合わない部分があり、捨てた',
    howToFix: '捨てた数は次の集計に入る。続くなら、保存の形を変えた版と、端末の保存の具合を調べる',
    customerGuide: APP_METRICS_GUIDE,
  },
  APP_METRIC_OCCURRENCE_COUNT_NOT_POSITIVE: {
    number: 'E-JOB-171',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'countAppMetric: {metricKind} に足す回数が、1 以上の整数でない（{occurrenceCount}）。何も数えていない',
    howToFix: '起きた回数をそのまま渡す。起きていないときは呼ばない',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  APP_METRIC_KIND_UNKNOWN: {
    number: 'E-JOB-172',
    category: ErrorCategory.CALLER_MISTAKE,
    whatHappened:
      'countAppMetric: 計測の種類 {metricKind} が AppMetricKind に無い。何も数えていない',
    howToFix: 'AppMetricKind の値を渡す。新しい種類は、サーバが受け取れるようにしてから足す',
    customerGuide: PROGRAMMING_MISTAKE_GUIDE,
  },
  APP_METRICS_LEFT_OUT_BEFORE_SENDING: {
    number: 'E-JOB-173',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened:
      'サーバが受け取れる形でない計測か、1 つの集計に入る数を超えた計測を、送る前に外した',
    howToFix: '計測のフリマのコード、結果の種類、エラー番号の形と、計測の種類の数を調べる',
    customerGuide: APP_METRICS_GUIDE,
  },
  STORED_APP_SESSION_IN_PROGRESS_NOT_IN_SHAPE: {
    number: 'E-JOB-174',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened:
      '端末に保存した、動いているアプリの印の形が合わず、捨てた。前回が異常終了でも、サーバに伝わらない',
    howToFix: '続くなら、保存の形を変えた版と、端末の保存の具合を調べる',
    customerGuide: APP_METRICS_GUIDE,
  },
  APP_EVENTS_LEFT_OUT_BEFORE_SENDING: {
    number: 'E-JOB-175',
    category: ErrorCategory.UNDELIVERED_REPORT,
    whatHappened:
      'サーバが受け取れる形でないアプリの出来事か、1 つの集計に入る数を超えた出来事を、送る前に外した',
    howToFix: '出来事の名前と値の形と、ログインとログアウトがくり返されていないかを調べる',
    customerGuide: APP_METRICS_GUIDE,
  },
} as const satisfies Record<string, ErrorNumberEntry>;
