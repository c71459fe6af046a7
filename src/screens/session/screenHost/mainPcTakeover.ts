import { confirmDialog } from '#screens/kit/confirmDialog/confirmDialog.ts';

/** What a missing login on the main PC means. */
export const LOGIN_MISSING_CONSEQUENCE_TEXT =
  'ログインするまで、売れてもほかのフリマから取り下げません。';

/** Asked before this PC takes the work over from another one, whose logins stay there. */
export function isMainPcTakeoverConfirmed(): Promise<boolean> {
  return confirmDialog({
    title: 'この PC をメイン PC にしますか？',
    description: `この PC でも、フリマへのログインが必要です。${LOGIN_MISSING_CONSEQUENCE_TEXT}`,
    confirmLabel: 'メイン PC にする',
  });
}
