import {
  type AppMetricsAggregate,
  AppMetricsSendingOutcome,
} from '#executor/jobs/appMetrics/appMetricsOutbox.ts';
import type { AppMetricsSendingPorts } from '#executor/jobs/appMetrics/appMetricsSending.ts';
import type { AppSessionPart } from '#executor/jobs/appMetrics/appSessionShape.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';
import { ExecutorServerPort } from '../executorServerPort.ts';

export class SelvioAppMetricsServer
  extends ExecutorServerPort
  implements Pick<AppMetricsSendingPorts['appMetricsServer'], 'sendAppMetricsAggregate'>
{
  /** Doesn't throw when the server refuses the aggregate: that is a failed sending, too. */
  async sendAppMetricsAggregate(aggregate: AppMetricsAggregate): Promise<AppMetricsSendingOutcome> {
    const { aggregatedFrom, aggregatedUntil, appSession, countedMetrics } = aggregate;
    const answer = await this.post('api/app-metrics-aggregates/', {
      aggregated_from: aggregatedFrom,
      aggregated_until: aggregatedUntil,
      counted_metrics: countedMetrics.map((metric) => ({
        metric_kind: metric.metricKind,
        platform_code: metric.platformCode,
        outcome_kind: metric.outcomeKind,
        error_number: metric.errorNumber,
        occurrence_count: metric.occurrenceCount,
      })),
      ...(appSession && { app_session: appSessionBodyOf(appSession) }),
    });
    if (answer.kind !== ServerAnswerKind.DONE) return AppMetricsSendingOutcome.FAILED;
    return isBodyObject(answer.answerBody) && answer.answerBody.dropped === true
      ? AppMetricsSendingOutcome.DROPPED
      : AppMetricsSendingOutcome.SENT;
  }
}

function appSessionBodyOf({ appEvents, ending, heartbeat, start }: AppSessionPart): object {
  return {
    session_id: start.sessionId,
    device_id: start.deviceId,
    operating_system: start.operatingSystem,
    operating_system_version: start.operatingSystemVersion,
    started_at: start.startedAt,
    ended_at: ending?.endedAt ?? null,
    end_kind: ending?.endKind ?? null,
    heartbeat: heartbeat && {
      sequence_number: heartbeat.sequenceNumber,
      window_seconds: heartbeat.windowSeconds,
      foreground_seconds: heartbeat.foregroundSeconds,
      sleep_seconds: heartbeat.sleepSeconds,
      job_failure_count: heartbeat.jobFailureCount,
      job_runs: heartbeat.jobRuns.map(({ jobKind, runCount }) => ({
        job_kind: jobKind,
        run_count: runCount,
      })),
      platform_activities: heartbeat.platformActivities.map((activity) => ({
        platform_code: activity.platformCode,
        logged_in_seconds: activity.loggedInSeconds,
        has_failed_health_check: activity.hasFailedHealthCheck,
      })),
    },
    app_events: appEvents.map(({ eventId, name, occurredAt, parameters }) => ({
      event_id: eventId,
      name,
      parameters,
      occurred_at: occurredAt,
    })),
  };
}
