import { useCallback, useEffect, useState } from 'react';
import { mainWindowFailureMetricOf } from '#executor/jobs/appMetrics/appMetricBuilders.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import { connectMainWindowFailureCounting, reportError } from '#screens/session/reportError.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { createMainWindowAppMetricsSending } from './mainWindowAppMetricsSending.ts';

const SENDING_MILLISECONDS = 900_000;
/** Many PCs start at the same time in the morning. */
const SPREAD_MILLISECONDS = 60_000;

/** Tells the developers how often sellers meet which failure. Draws nothing. */
export function MainWindowAppMetricsSender() {
  const host = useScreenHost();
  const [sending] = useState(() => createMainWindowAppMetricsSending(host));
  const [pause] = useState(() => SENDING_MILLISECONDS + Math.random() * SPREAD_MILLISECONDS);
  const send = useCallback(async () => void (await sending?.sendCountedAppMetrics()), [sending]);
  useRepeatedReread(send, pause);
  useEffect(() => {
    if (!sending) return;
    const disconnect = connectMainWindowFailureCounting((failure) =>
      sending.countAppMetric(mainWindowFailureMetricOf(failure)),
    );
    const keep = () => void sending.keepCountedAppMetrics();
    addEventListener('pagehide', keep);
    return () => {
      removeEventListener('pagehide', keep);
      disconnect();
      keep();
    };
  }, [sending]);
  useEffect(() => {
    const reportFailure = ({ error, message }: ErrorEvent) =>
      reportError({ op: 'window.error', error: error ?? message });
    const reportRejection = ({ reason }: PromiseRejectionEvent) =>
      reportError({ op: 'unhandledrejection', error: reason });
    addEventListener('error', reportFailure);
    addEventListener('unhandledrejection', reportRejection);
    return () => {
      removeEventListener('error', reportFailure);
      removeEventListener('unhandledrejection', reportRejection);
    };
  }, []);
  return null;
}
