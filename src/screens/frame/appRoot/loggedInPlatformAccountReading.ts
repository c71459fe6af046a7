import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { PlatformAccountState } from '#screens/catalogue/product/productAnswerEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SelvioListingScreenServer } from '#screens/server/product/listingScreenServer.ts';
