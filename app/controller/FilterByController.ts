/*
 * Reacts to fields that validation reports as updated, in two steps: picklist entries that depend
 * on them are cleared, then each cleared field is validated. That validation can report updates in
 * turn and lead back here, so nested runs share one set of checked paths, which keeps them from
 * going round in circles.
 */
import { FieldMaps } from 'Morlan/common/validation/FieldMaps';
import type { FieldName, ItemFieldName, ItemFieldPath } from 'Morlan/common/validation/fieldNames';
import { FilterBy } from 'Morlan/logic/FilterBy';
import { RepeatingGroupValidation } from 'Morlan/logic/RepeatingGroupValidation';
import { Validation } from 'Morlan/mobile/logic/Validation';
import type { InputForm } from 'Morlan/ux/InputForm';
import { Controller } from 'framework/application/Controller';

const isInItem = (name: FieldName | ItemFieldName): name is ItemFieldName => name.includes('[');
/**
 * A bracket marks a field name inside a repeating group, whereas a dot marks the path to a field
 * of one particular item.
 */
const isInGroup = (path: FieldName | ItemFieldPath): path is ItemFieldPath => path.includes('.');

/** Empties the fields whose chosen entry no longer fits what was entered elsewhere in the form. */
export class FilterByController extends Controller {
  /** The fields that were emptied and checked since the user's edit. Their rules may change what they depend on. */
  #checked: Set<FieldName | ItemFieldPath> | undefined;

  override init(): void {
    Validation.on('fieldsupdatedbyval', (form, names) => this.onFieldsUpdatedByVal(form, names));
  }

  protected onFieldsUpdatedByVal(form: InputForm, names: readonly (FieldName | ItemFieldName)[]): void {
    const cleared = this.#clear(form, names);
    // Only the outermost run creates the set, and only that run may drop it; a nested one would
    // otherwise wipe what its callers have checked.
    const isFirst = !this.#checked;
    this.#checked ??= new Set();
    try {
      for (const path of cleared) {
        // Say A clears B, and checking B leads to C being cleared. If checking C clears B again, B
        // is already in the set and the chain ends.
        if (this.#checked.has(path)) continue;
        this.#checked.add(path);
        this.#check(form, path);
      }
    } finally {
      if (isFirst) this.#checked = undefined;
    }
  }

  #clear(form: InputForm, names: readonly (FieldName | ItemFieldName)[]): (FieldName | ItemFieldPath)[] {
    const record = form.record!;
    return record.edit(() =>
      names.flatMap((name) =>
        isInItem(name)
          ? FilterBy.clearPicklistsOnFieldInRGChange(name, record, form.configName)
          : FilterBy.clearPicklistsOnFieldChange(name, record, form.configName),
      ),
    );
  }

  #check(form: InputForm, path: FieldName | ItemFieldPath): void {
    if (!isInGroup(path)) {
      Validation.validateField(form, path);
      return;
    }
    const [group = '', ...steps] = path.split('.');
    const groupPath = FieldMaps.getFieldPath(group)?.path;
    if (!groupPath) return;
    // The group name gives way to its full path and the remaining steps stay: with G mapped to
    // a.b, G.0.F becomes a.b.0.F.
    RepeatingGroupValidation.validateRepeatingGroupRecord(form, [groupPath, ...steps].join('.'));
  }
}
