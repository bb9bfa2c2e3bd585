import { Logger } from 'Morlan/mobile/common/Logger';
import type { SessionSubject } from 'Morlan/mobile/logic/FormSession';
import type { Values } from 'framework/data/fields';
import { RecordType } from 'framework/data/RecordType';

/**
 * A form that has a new record each time that it opens. Rules know it by the name of that record: `ReferRecord` for
 * `Refer`. Log lines can have another name for it.
 */
export function emptyForm(name: string, values: Values = {}, title = name): SessionSubject {
  const type = RecordType.find(`Mobile.model.${name}Model`);
  return {
    formName: `${name}Record`,
    configName: name,
    panelOf(formPanel) {
      if (formPanel && type) return { xtype: 'formpanel', scrollable: 'vertical', items: [formPanel].flat() };
      Logger.error(`Cannot find form definition for ${title} Form`);
      return undefined;
    },
    begin: () => ({ record: type!.create(values), event: 'Open' }),
  };
}
