/** A form that an activity asks for. */
interface ModelForm {
  Name: string;
  IsMandatory: 'true' | 'false';
  /** Its place in the list that crews see, which needn't be the one here. */
  Ordinal: number;
}

const must = (Name: string, Ordinal: number): ModelForm => ({ Name, IsMandatory: 'true', Ordinal });
const may = (Name: string, Ordinal: number): ModelForm => ({ Name, IsMandatory: 'false', Ordinal });

const several = (...forms: ModelForm[]) => ({ IsOneStep: false, forms });
/** Sending a form also completes the order. */
const oneStep = (...forms: ModelForm[]) => ({ IsOneStep: true, forms });

/** Which forms the activities of Tarnbridge Electric ask for, by the names that orders give. */
export const completionModels: { [name: string]: { IsOneStep: boolean; forms: ModelForm[] } } = {
  METER: several(must('SiteSafety', 1), must('MeterReading', 2), must('JobReport', 3), may('FollowUp', 4)),
  READING: oneStep(must('MeterReading', 1), may('FollowUp', 2)),
  REPAIR: several(must('SiteSafety', 1), must('JobReport', 2), may('FollowUp', 3)),
  POLE: several(must('PoleCheck', 1), must('JobReport', 2), may('FollowUp', 3)),
  // Nobody has set up the second form yet.
  STREET_LIGHT: oneStep(may('JobReport', 1), may('StreetLight', 2)),
  EMERGENCY: oneStep(must('JobReport', 1)),
  OUTAGE: oneStep(must('SiteSafety', 1), must('JobReport', 2)),
  REMOTE_CONTROL: several(must('SiteSafety', 1), may('SubstationCheck', 2), must('JobReport', 3), may('FollowUp', 4)),
  INSPECTION: several(must('PoleCheck', 1), may('FollowUp', 2)),
  PASSING_INSPECTION: several(may('PoleCheck', 1), may('FollowUp', 2)),
  MAINTENANCE: several(must('JobReport', 1), may('SubstationCheck', 2)),
  CONNECTION: several(must('HeatPump', 1), must('Connection', 2), may('FollowUp', 3)),
  SWITCHING: several(may('JobReport', 1)),
};
