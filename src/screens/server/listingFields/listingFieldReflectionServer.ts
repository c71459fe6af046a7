import {
  fieldReflection,
  type ListingFieldReflectionPort,
} from '../product/listingFieldServerPorts.ts';
import { bodyAs, ScreenServerPort } from '../screenServerPort.ts';

/** How the value of one marketplace's field would carry over to the others. */
export class SelvioListingFieldReflectionServer
  extends ScreenServerPort
  implements ListingFieldReflectionPort
{
  readonly readFieldReflection: ListingFieldReflectionPort['readFieldReflection'] = (
    listingSettingId,
    fieldName,
  ) =>
    this.ask({
      operationId: 'read_field_reflection',
      get: `api/listing-settings/${listingSettingId}/field-reflections/${encodeURIComponent(fieldName)}/`,
      readDoneBody: bodyAs(fieldReflection),
    });
}
