import type { DataRecord } from 'framework/data/DataRecord';

/** The records of forms that are being checked or asked about before they go. Meanwhile another form can be open. */
export const formsBeingSent = new Set<DataRecord>();

/** Those of forms that are to go, or to be validated, once their positions are there. Who leaves one takes that back. */
export const formsBeingLocated = new Set<DataRecord>();
