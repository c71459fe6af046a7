import {
  ReflectionOutcome,
  TargetValueState,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import type {
  FieldReflection,
  ListingFieldReflectionPort,
} from '../product/listingFieldServerPorts.ts';
import { type BodyReader, ScreenServerPort } from '../screenServerPort.ts';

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
      readDoneBody: fieldReflectionOf,
    });
}

const fieldReflectionOf: BodyReader<FieldReflection> = (reflection, reading) => ({
  listingSettingId: reading.integerOf(reflection, 'listing_setting_id'),
  fieldName: reading.textOf(reflection, 'field_name'),
  sourceName: reading.nullableTextOf(reflection, 'source_name'),
  targetReflections: objectsOf(reading, reflection, 'target_reflections').map((target) => ({
    listingSettingId: reading.integerOf(target, 'listing_setting_id'),
    platformCode: reading.textOf(target, 'platform_code'),
    platformName: reading.textOf(target, 'platform_name'),
    outcome: reading.choiceOf(target, 'outcome', ReflectionOutcome),
    listingFieldValue: reading.nullableTextOf(target, 'listing_field_value'),
    reflectedName: reading.nullableTextOf(target, 'name'),
    matchingCount: reading.integerOf(target, 'matching_count'),
    targetValueState: reading.choiceOf(target, 'target_value_state', TargetValueState),
    dependsOnFieldName: reading.nullableTextOf(target, 'depends_on_field_name'),
  })),
});
