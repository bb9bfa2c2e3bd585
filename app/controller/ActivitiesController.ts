import type { ActivityDetailData } from 'Mobile/model/TaskDetailModel';
import type { DataRecord } from 'framework/data/DataRecord';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew wants to fill in the forms of an activity. */
    showUpdateForms: [activity: DataRecord<ActivityDetailData>];
  }
}
