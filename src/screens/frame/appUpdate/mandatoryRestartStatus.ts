import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';
import type { MandatoryRestartPlan } from './mandatoryRestartPlan.ts';

type MandatoryRestartStatus = {
  readonly tone: 'alarm' | 'caution' | 'plain';
  readonly text: string;
};

type StatusFacts = {
  readonly plan: MandatoryRestartPlan;
  readonly isRestarting: boolean;
  readonly hasFailed: boolean;
  readonly updaterState: Pick<UpdaterState, 'phase' | 'progress' | 'error'> | null;
  readonly busyLabels: readonly string[];
};

export function mandatoryRestartStatusOf(facts: StatusFacts): MandatoryRestartStatus {
  const { plan, isRestarting, hasFailed } = facts;
  if (isRestarting) return plain('再起動しています…');
  switch (plan.action) {
    case 'wait':
      return waitingStatusOf(plan.reason, facts);
    case 'countdown':
      return plain(`あと ${plan.secondsLeft} 秒で再起動して、新しいバージョンに更新します。`);
    case 'restart':
      return hasFailed
        ? {
            tone: 'alarm',
            text: '再起動できませんでした。再度「今すぐ再起動」を押すか、ダウンロードページから新しいバージョンをインストールしてください。',
          }
        : plain('再起動しています…');
  }
}

function waitingStatusOf(
  reason: Extract<MandatoryRestartPlan, { action: 'wait' }>['reason'],
  { updaterState, busyLabels }: StatusFacts,
): MandatoryRestartStatus {
  switch (reason) {
    case 'unsupported':
      return plain(
        'インストールしたアプリではなく開発用に起動しているため、自動では更新できません。',
      );
    case 'release':
      return plain('新しいバージョンの公開を待っています。公開されたら自動でダウンロードします。');
    case 'error': {
      const failureText = updaterState?.error ?? '新しいバージョンをダウンロードできませんでした。';
      return { tone: 'alarm', text: `${failureText}しばらくすると、自動で再度試します。` };
    }
    case 'work': {
      const labelsText = busyLabels.length > 0 ? `（${busyLabels.join('・')}）` : '';
      return {
        tone: 'caution',
        text: `実行中の処理${labelsText}が終わるのを待っています。終わったら自動で再起動します。`,
      };
    }
    case 'quiet':
      return plain('まもなく再起動します。');
    case 'download':
      return plain(
        updaterState?.phase === 'downloading'
          ? `新しいバージョンをダウンロードしています（${updaterState.progress ?? 0}%）`
          : '新しいバージョンを確認しています…',
      );
  }
}

function plain(text: string): MandatoryRestartStatus {
  return { tone: 'plain', text };
}
