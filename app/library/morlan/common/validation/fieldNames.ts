/** A text that means one of these. Plain texts fit, but those of another spelling don't. */
type Spelling<Kind extends string> = string & { readonly spelling?: Kind };

/** `F1`: a field of a record and its form. */
export type FieldName = Spelling<'F1'>;

/** `Pole.Height`: where a value stands in the record that a rule speaks of. */
export type RecordPath = Spelling<'Pole.Height'>;

/** `PoleCheck.Pole.Height`: the same, after the name of the record. */
export type RulePath = Spelling<'PoleCheck.Pole.Height'>;

/** `G7[2].Bins[4].Code`: a value in the items of a group, from the group's field on. */
export type ItemFieldName = Spelling<'G7[2].Bins[4].Code'>;

/** `G7.Bins.Code`: the same in every item, as the configuration names fields that filter each other. */
export type ItemFieldPath = Spelling<'G7.Bins.Code'>;
