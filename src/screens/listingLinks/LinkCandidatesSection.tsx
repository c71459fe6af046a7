import { useEffect, useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { namedPlatformsWithDeclaredOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import type { IdLinkingPorts } from '#screens/server/imports/importStartPorts.ts';
import type { PlatformTraits } from '#screens/server/imports/linkVariationPlan.ts';
import type { ImportScreenSetup } from '#screens/server/imports/listingSnapshots.ts';
import { LinkCandidatesPanel } from './LinkCandidatesPanel.tsx';
import {
  OtherProductListingsFold,
  type OtherProductListingsInputs,
} from './OtherProductListingsFold.tsx';

type LinkCandidatesInputs = {
  readonly ports: OtherProductListingsInputs['ports'] & {
    readonly idLinkingPorts?: IdLinkingPorts;
  };
  readonly product: ProductDetail;
  readonly onChanged: () => Promise<void>;
};

/** The listings that the seller can link to a product. */
export function LinkCandidatesSection(inputs: LinkCandidatesInputs) {
  const { idLinkingPorts } = inputs.ports;
  return idLinkingPorts && <Candidates {...inputs} idLinkingPorts={idLinkingPorts} />;
}

function Candidates({
  idLinkingPorts,
  ports,
  product,
  onChanged,
}: LinkCandidatesInputs & { readonly idLinkingPorts: IdLinkingPorts }) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const reading = useSetupReading(idLinkingPorts);
  if (!reading) return null;
  const { setup, traits } = reading;
  if (setup.kind !== ServerAnswerKind.DONE) {
    return <ScreenNoticeLine notice={noticeOfFailedAnswer(setup)} />;
  }
  return (
    <LinkCandidatesPanel
      ports={idLinkingPorts}
      product={product}
      platforms={namedPlatformsWithDeclaredOf(setup.doneBody.platforms, declaredPlatforms)}
      traits={traits.kind === ServerAnswerKind.DONE ? traits.doneBody : null}
      renderAfterCandidates={(searchedText) => (
        <OtherProductListingsFold
          ports={ports}
          product={product}
          search={searchedText}
          onChanged={onChanged}
        />
      )}
    />
  );
}

type SetupReading = {
  readonly setup: ServerAnswer<ImportScreenSetup>;
  readonly traits: ServerAnswer<readonly PlatformTraits[]>;
};

function useSetupReading({ serverPort }: IdLinkingPorts): SetupReading | null {
  const [reading, setReading] = useState<SetupReading | null>(null);
  useEffect(() => {
    let isNeeded = true;
    Promise.all([
      serverPort.readImportScreenSetup(ScreenOperation.OPEN_ID_LINKING),
      serverPort.readPlatformTraits(),
    ]).then(([setup, traits]) => {
      if (isNeeded) setReading({ setup, traits });
    });
    return () => {
      isNeeded = false;
    };
  }, [serverPort]);
  return reading;
}
