import { z } from 'zod';
import { type Route, route } from '../route.ts';

const platformCodeText = z.string().nullable();

/** Nobody evaluates them here: they are checked, and forgotten. */
export const metricRoutes: readonly Route[] = [
  route(
    'POST api/app-metrics-aggregates/',
    {
      body: {
        aggregated_from: z.iso.datetime(),
        aggregated_until: z.iso.datetime(),
        counted_metrics: z.array(
          z.strictObject({
            metric_kind: z.string(),
            platform_code: platformCodeText,
            outcome_kind: z.string().nullable(),
            error_number: z.string().nullable(),
            occurrence_count: z.int().min(1),
          }),
        ),
        app_session: z
          .strictObject({
            session_id: z.string(),
            device_id: z.string().nullable(),
            operating_system: z.string(),
            operating_system_version: z.string(),
            started_at: z.iso.datetime(),
            ended_at: z.iso.datetime().nullable(),
            end_kind: z.enum(['QUIT', 'CRASH', 'UNKNOWN']).nullable(),
            heartbeat: z
              .strictObject({
                sequence_number: z.int(),
                window_seconds: z.int(),
                foreground_seconds: z.int(),
                sleep_seconds: z.int(),
                job_failure_count: z.int(),
                job_runs: z.array(z.strictObject({ job_kind: z.string(), run_count: z.int() })),
                platform_activities: z.array(
                  z.strictObject({
                    platform_code: z.string(),
                    logged_in_seconds: z.int(),
                    has_failed_health_check: z.boolean(),
                  }),
                ),
              })
              .nullable(),
            app_events: z.array(
              z.strictObject({
                event_id: z.string(),
                name: z.string(),
                parameters: z.record(z.string(), z.json()),
                occurred_at: z.iso.datetime(),
              }),
            ),
          })
          .optional(),
      },
      answer: { dropped: z.boolean().optional() },
    },
    () => ({}),
  ),

  route(
    'POST api/platform-failure-texts/',
    {
      body: {
        scene: z.string(),
        platform_code: z.string(),
        error_number: z.string(),
        platform_error_code: z.string().nullable(),
        platform_message: z.string().nullable(),
      },
    },
    () => ({}),
  ),
];
