import { useConfirmedScreenOpening } from '#screens/navigation/leaving/confirmedLeaving.ts';
import type { PlatformAccountMark } from '#screens/navigation/platformAccountMark.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { platformLoginButtonOf } from './platformLogin.ts';
import { useLoginWindowOpening } from './useLoginWindowOpening.ts';

/** The press that lets work go on which waits for a login. Where none can be opened, the settings tell what helps. */
export function useAwaitedLogin(awaited: PlatformAccountMark | null): {
  readonly label: string;
  readonly isSending: boolean;
  readonly onPress: () => void;
} | null {
  const openScreen = useConfirmedScreenOpening();
  const { platformLoginPort } = useScreenHost();
  const openSettings = () => void (awaited && openScreen(awaited.destination));
  const { isOpening, openLogin } = useLoginWindowOpening(
    platformLoginPort,
    awaited?.platform.platformCode ?? '',
    openSettings,
  );
  if (!awaited) return null;
  const canLogInHere = awaited.opensLoginWindow && platformLoginPort !== undefined;
  const { isDisabled, label } = platformLoginButtonOf(isOpening);
  return {
    label,
    isSending: isDisabled,
    onPress: canLogInHere ? () => void openLogin() : openSettings,
  };
}
