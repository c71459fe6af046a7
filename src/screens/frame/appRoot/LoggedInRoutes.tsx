import { Navigate, Route, Routes } from 'react-router';
import {
  CONTACT_SCREEN_PATH_IN_FRAME,
  FIRST_SCREEN_PATH_IN_FRAME,
  FORMER_CONTACT_PAGE_PATH,
  SCREEN_FRAME_ROOT_PATH,
} from '#screens/navigation/screenPaths/screenPaths.ts';
import { FormerAppPathRedirect, framedScreenRoutes } from '../framedScreens/framedScreens.tsx';
import { ScreenFramePage } from '../framePage/ScreenFramePage.tsx';
import { SelvioAppFrameLayout } from './SelvioAppFrameLayout.tsx';

export function LoggedInRoutes() {
  return (
    <Routes>
      <Route element={<SelvioAppFrameLayout />}>
        <Route element={<ScreenFramePage />}>
          <Route index element={<Navigate to={FIRST_SCREEN_PATH_IN_FRAME} replace />} />
          <Route
            path={FORMER_CONTACT_PAGE_PATH}
            element={<Navigate to={CONTACT_SCREEN_PATH_IN_FRAME} replace />}
          />
          <Route path={SCREEN_FRAME_ROOT_PATH}>
            <Route index element={<FormerAppPathRedirect />} />
            {framedScreenRoutes()}
          </Route>
          <Route path="*" element={<FormerAppPathRedirect />} />
        </Route>
      </Route>
    </Routes>
  );
}
