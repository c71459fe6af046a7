import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import {
  type PlatformDisplayName,
  platformNamesWithDeclaredOf,
} from '#screens/catalogue/confirmations/confirmationDialogContent.ts';
import {
  type DeclaredPlatform,
  declaredPlatformNamesOf,
  type NamedPlatform,
  platformsForNamingOf,
} from '#screens/catalogue/platforms/platformNames.ts';

export type PlatformDeclarationsPort = {
  readonly readPlatformDeclarations: () => Promise<
    { readonly isRead: true; readonly declarations: unknown } | { readonly isRead: false }
  >;
};

const REREADING_MILLISECONDS = 30_000;
const NO_PLATFORM_NAMES: readonly PlatformDisplayName[] = [];

const DeclaredPlatforms = createContext<readonly DeclaredPlatform[]>([]);

/** The marketplaces that the server declares; none until they are read. */
export function useDeclaredPlatformNames(
  platformDeclarationsPort: PlatformDeclarationsPort | null,
): readonly DeclaredPlatform[] {
  const [declaredPlatforms, setDeclaredPlatforms] = useState<readonly DeclaredPlatform[]>([]);
  useEffect(() => {
    if (!platformDeclarationsPort) return;
    let isNeeded = true;
    let timer: ReturnType<typeof setTimeout>;
    const read = async () => {
      const reading = await readDeclarations(platformDeclarationsPort);
      if (!isNeeded) return;
      if (reading.isRead) setDeclaredPlatforms(declaredPlatformNamesOf(reading.declarations));
      // Selvio starts with the PC, mostly before the network is there.
      else timer = setTimeout(read, REREADING_MILLISECONDS);
    };
    read();
    return () => {
      isNeeded = false;
      clearTimeout(timer);
    };
  }, [platformDeclarationsPort]);
  return declaredPlatforms;
}

export function DeclaredPlatformNamesProvider({
  declaredPlatforms,
  children,
}: {
  readonly declaredPlatforms: readonly DeclaredPlatform[];
  readonly children: ReactNode;
}) {
  return <DeclaredPlatforms value={declaredPlatforms}>{children}</DeclaredPlatforms>;
}

export function useScreenDeclaredPlatforms(): readonly DeclaredPlatform[] {
  return useContext(DeclaredPlatforms);
}

/** A screen's own marketplaces and names, followed by what else the server declares. */
export function usePlatformsForNaming<Platform extends NamedPlatform>(
  selectedPlatforms: readonly Platform[],
  platformNames: readonly PlatformDisplayName[] = NO_PLATFORM_NAMES,
) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  return useMemo(
    () => ({
      selectedPlatforms: platformsForNamingOf(selectedPlatforms, declaredPlatforms),
      platformNames: platformNamesWithDeclaredOf(platformNames, declaredPlatforms),
    }),
    [selectedPlatforms, platformNames, declaredPlatforms],
  );
}

async function readDeclarations({ readPlatformDeclarations }: PlatformDeclarationsPort) {
  try {
    return await readPlatformDeclarations();
  } catch (failure) {
    console.error('[screenFrame] フリマの宣言の名前を読む口が投げた', failure);
    return { isRead: false } as const;
  }
}
