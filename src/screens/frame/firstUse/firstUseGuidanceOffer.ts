import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type DeclaredPlatform,
  declaredPlatformNamesOf,
} from '#screens/catalogue/platforms/platformNames.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { noticeOfSettingsAnswer } from '#screens/sellerSettings/settingsAnswerNotices.ts';
import { shouldOfferFirstUseGuidance } from './firstUseGuidancePolicy.ts';
import type { FirstUseGuidancePorts, GuidanceSettings } from './firstUseGuidancePorts.ts';

export type FirstUseGuidanceOffer = {
  readonly ports: FirstUseGuidancePorts;
  readonly settingsReading: RecordReading<GuidanceSettings>;
  readonly openingSettings: GuidanceSettings;
  readonly declaredPlatforms: readonly DeclaredPlatform[];
};

/** Null when the seller needs no guidance, or when nobody can tell. */
export async function firstUseGuidanceOfferOf(
  ports: FirstUseGuidancePorts,
): Promise<FirstUseGuidanceOffer | null> {
  if (ports.closing.isClosed()) return null;
  const settingsReading = settingsReadingOf(ports.serverPort);
  const [declaredPlatforms] = await Promise.all([
    readDeclaredPlatforms(ports.platformDeclarationsPort),
    settingsReading.reread(),
  ]);
  const { record: openingSettings } = settingsReading.latest();
  if (!openingSettings || declaredPlatforms.length === 0) return null;
  return shouldOfferFirstUseGuidance({
    selectedPlatformCount: openingSettings.selectedPlatforms.length,
    isClosedBefore: ports.closing.isClosed(),
  })
    ? { ports, settingsReading, openingSettings, declaredPlatforms }
    : null;
}

function settingsReadingOf(
  serverPort: FirstUseGuidancePorts['serverPort'],
): RecordReading<GuidanceSettings> {
  let screenOperation: ScreenOperation = ScreenOperation.OPEN_FIRST_USE;
  return new RecordReading(async () => {
    const answer = await serverPort.readSellerSettings(screenOperation);
    screenOperation = ScreenOperation.REREAD_LOGINS_IN_FIRST_USE;
    return answer.kind === ServerAnswerKind.DONE
      ? { isRead: true, record: answer.doneBody }
      : { isRead: false, notice: noticeOfSettingsAnswer(answer) };
  });
}

async function readDeclaredPlatforms({
  readPlatformDeclarations,
}: FirstUseGuidancePorts['platformDeclarationsPort']): Promise<readonly DeclaredPlatform[]> {
  try {
    const reading = await readPlatformDeclarations();
    return reading.isRead ? declaredPlatformNamesOf(reading.declarations) : [];
  } catch (failure) {
    console.error(
      '[screenFrame] 初期設定の窓: フリマの宣言を読む口が投げた（約束は投げない。窓は出さない）',
      failure,
    );
    return [];
  }
}
