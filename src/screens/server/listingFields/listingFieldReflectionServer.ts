import * as z from 'zod/mini';
import {
  ReflectionOutcome,
  TargetValueState,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import { listOf, type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { bodyAs, type PortOf, ScreenServerPort } from '../screenServerPort.ts';

/** How the value of one marketplace's field would carry over to the others. */
export class SelvioListingFieldReflectionServer extends ScreenServerPort {
  readonly readFieldReflection = (listingSettingId: number, fieldName: string) =>
    this.ask({
      operationId: 'read_field_reflection',
      get: `api/listing-settings/${listingSettingId}/field-reflections/${encodeURIComponent(fieldName)}/`,
      readDoneBody: bodyAs(fieldReflection),
    });
}

export type ListingFieldReflectionPort = PortOf<SelvioListingFieldReflectionServer>;

/** How the value of one marketplace's field would carry over to the others. */
const fieldReflection = record({
  fieldName: z.string(),
  /** Null while the field isn't set. */
  sourceName: z.nullable(z.string()),
  targetReflections: listOf(
    record(
      {
        listingSettingId: z.int(),
        platformCode: z.string(),
        platformName: z.string(),
        outcome: z.enum(ReflectionOutcome),
        listingFieldValue: z.nullable(z.string()),
        reflectedName: z.nullable(z.string()),
        /** How many values of the other marketplace have that name. */
        matchingCount: z.int(),
        targetValueState: z.enum(TargetValueState),
        dependsOnFieldName: z.nullable(z.string()),
      },
      { reflectedName: 'name' },
    ),
  ),
});
export type FieldReflection = RecordOf<typeof fieldReflection>;
