import { type ReactNode, Suspense, use } from 'react';
import { Link, Route, Routes, useParams } from 'react-router';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { surfaceClass, surfaceHeaderClass } from '#screens/kit/basics/controlClasses.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { ToastHost } from '#screens/kit/notices/ToastHost.tsx';
import {
  findScreenSample,
  listScreenSampleLinks,
  type SampleLink,
  SCREEN_SAMPLE_ROOT_PATH,
} from '#screens/kit/samples/screenSamples.ts';
import { readScreenSampleCatalog } from './screenSampleCatalog.ts';

const catalogReading = readScreenSampleCatalog((file, reason) =>
  console.error(`[screen-samples] ${file} を読めませんでした`, reason),
);

/** The pages below `SCREEN_SAMPLE_ROOT_PATH`. A development build alone holds them. */
export function ScreenSamplePages() {
  return (
    <Suspense>
      <Routes>
        <Route index element={<SampleList />} />
        <Route path=":screenName/:sceneName" element={<SamplePage />} />
      </Routes>
    </Suspense>
  );
}

function SampleList() {
  return (
    <SampleArea>
      <SampleLinks links={listScreenSampleLinks(use(catalogReading))} />
    </SampleArea>
  );
}

function SamplePage() {
  const { screenName = '', sceneName = '' } = useParams();
  const found = findScreenSample(use(catalogReading), screenName, sceneName);
  if (!found.hasSampleScene) {
    return (
      <SampleArea>
        <p role="alert" className="mb-4 text-danger">
          {found.notice.text} {found.notice.errorNumber}
        </p>
        <SampleLinks links={found.links} />
      </SampleArea>
    );
  }
  return (
    <SampleArea>
      <p className="mb-3 flex items-center gap-2 text-xs text-ink-faint">
        <Link to={SCREEN_SAMPLE_ROOT_PATH} className="underline">
          見本
        </Link>
        {found.screen.screenTitle} / {found.scene.sceneTitle}
      </p>
      <div data-sample-scene={sceneName}>{found.scene.renderScene()}</div>
    </SampleArea>
  );
}

function SampleLinks({ links }: { readonly links: readonly SampleLink[] }) {
  const screens = Object.entries(Object.groupBy(links, (link) => link.screenTitle));
  return (
    <ul className="grid gap-4 @pane:grid-cols-2">
      {screens.map(([screenTitle, scenes]) => (
        <li key={screenTitle} className={surfaceClass}>
          <h2 className={surfaceHeaderClass}>{screenTitle}</h2>
          <div className="flex flex-wrap gap-1 px-2 pb-3">
            {scenes?.map(({ samplePath, sceneTitle }) => (
              <Link key={samplePath} to={samplePath} className={buttonLinkClass}>
                {sceneTitle}
              </Link>
            ))}
          </div>
        </li>
      ))}
    </ul>
  );
}

/** Stands for the area of the frame in which a screen is drawn, with the container "screen". */
export function SampleArea({ children }: { readonly children: ReactNode }) {
  return (
    <div data-framed-screen-area="" className="@container/screen min-h-dvh">
      <main className="p-4">{children}</main>
      <ConfirmDialogHost />
      <ToastHost />
    </div>
  );
}
