/** An entry of a pick list. One without children is marked as a leaf. */
export interface PickListEntry {
  /**
   * The same as `Code` in all lists here. It is unique only within its list: `TREE` is both a
   * resource and a defect.
   */
  EntryKey?: string;
  /**
   * Rules compare with codes, for instance `CUSTOMER` among the reasons to suspend, so a code
   * can't be renamed here alone. In the tree of assets a code repeats that of its parent:
   * `OH-POLE-WOOD` lies below `OH-POLE`.
   */
  Code: string;
  Description?: string;
  /**
   * The description again, unless the entry is given another value.
   */
  Value?: string;
  /** The entry is offered with this value of the field that filters the list. */
  FilterKey?: string;
  /**
   * What it holds depends on the list: the unit of a material, `m` or `pcs`, or for a resource the
   * matching code of `PICKLIST_WORK_REQUEST_TYPE`.
   */
  Aux1?: string;
  Aux2?: string;
  /**
   * True or left out, but not false: `branch` doesn't set it.
   */
  leaf?: boolean;
  /**
   * Set by `branch` only, so an entry made here has either children or the mark of a leaf.
   */
  children?: PickListEntry[];
}

/**
 * What a caller may set beyond code and description. `leaf` and `children` are left out because
 * the two helpers below decide them, which keeps an entry from being both.
 */
type More = Omit<PickListEntry, 'Code' | 'Description' | 'leaf' | 'children'>;

/**
 * Fills in every text field, so that all entries have the same ones. `more` is spread last and
 * therefore wins over the defaults: `CABLE-16` with `{ Aux1: 'm' }` gets `CABLE-16` as its key,
 * its description as its value and `m` in `Aux1`, while the filter stays empty.
 */
const entry = (Code: string, Description: string, more: More = {}) => ({
  EntryKey: Code,
  Code,
  Description,
  Value: Description,
  FilterKey: '',
  Aux1: '',
  Aux2: '',
  ...more,
});

/**
 * Without `more`, the undefined that is passed on makes `entry` use its own default.
 */
const leaf = (code: string, description: string, more?: More): PickListEntry => ({
  ...entry(code, description, more),
  leaf: true,
});

/**
 * Children come as further arguments, so calls nest the way the tree does. The depth may differ
 * from branch to branch: a wooden pole lies on the third level, a cable on the second, and a
 * substation is a leaf on the first. A branch takes no `more`, so its filter and auxiliary fields
 * keep their defaults.
 */
const branch = (code: string, description: string, ...children: PickListEntry[]): PickListEntry => ({
  ...entry(code, description),
  children,
});

/**
 * Used twice: as the whole list `PICKLIST_UNAVAILABLE_REASON`, and among the types of time
 * entries. Both lists hold the same objects, so a change to a reason shows in both, and a new
 * reason must not repeat a code such as `TRV`, `JOB` or `TRAINING`.
 */
const unavailableReasons = [
  leaf('LUNCH', 'Lunch'),
  leaf('MEETING', 'Meeting'),
  leaf('VEHICLE', 'Trouble with the vehicle'),
  leaf('SICK', 'Not well'),
];

/** The lists of Tarnbridge Electric, by name. */
export const samplePickLists: Record<string, PickListEntry[]> = {
  PICKLIST_WORK_DONE: [
    leaf('REPAIRED', 'Repaired'),
    leaf('REPLACED', 'Replaced'),
    leaf('INSPECTED', 'Inspected, nothing to do'),
    leaf('MADE_SAFE', 'Made safe, repair to follow'),
    leaf('NO_ACCESS', 'No access'),
  ],
  PICKLIST_MATERIAL: [
    leaf('CABLE-16', 'Service cable 16 mm²', { Aux1: 'm' }),
    leaf('CABLE-35', 'Service cable 35 mm²', { Aux1: 'm' }),
    leaf('FUSE-63', 'Service fuse 63 A', { Aux1: 'pcs' }),
    leaf('FUSE-100', 'Service fuse 100 A', { Aux1: 'pcs' }),
    leaf('CLAMP', 'Insulation piercing clamp', { Aux1: 'pcs' }),
    leaf('METER-1P', 'Meter, single phase', { Aux1: 'pcs' }),
    leaf('METER-3P', 'Meter, three phases', { Aux1: 'pcs' }),
    leaf('LAMP-LED', 'Streetlight lamp, LED', { Aux1: 'pcs' }),
  ],
  PICKLIST_RESOURCE: [
    leaf('TREE', 'Tree surgeons', { Aux1: 'CLEARANCE' }),
    leaf('DIG', 'Excavation crew', { Aux1: 'CIVIL' }),
    leaf('LINE', 'Line crew with a lift', { Aux1: 'REPAIR' }),
    leaf('JOINT', 'Cable jointers', { Aux1: 'REPAIR' }),
  ],
  PICKLIST_WORK_REQUEST_TYPE: [
    leaf('CLEARANCE', 'Clear the line'),
    leaf('CIVIL', 'Dig or restore the ground'),
    leaf('REPAIR', 'Repair'),
  ],
  PICKLIST_VEHICLE: [
    leaf('VAN-01', 'Van, TB 1041'),
    leaf('VAN-02', 'Van, TB 1042'),
    leaf('LIFT-01', 'Truck with a lift, TB 2210'),
    leaf('JEEP-01', 'Off-road vehicle, TB 3307'),
  ],
  PICKLIST_TIME_ENTRY_TYPE: [
    leaf('TRV', 'Travel'),
    leaf('JOB', 'Work on an order'),
    ...unavailableReasons,
    leaf('TRAINING', 'Training'),
  ],
  PICKLIST_REFER_REASON: [
    leaf('SKILL', 'Needs another skill'),
    leaf('AREA', 'Not in my area'),
    leaf('TIME', 'No time today'),
  ],
  PICKLIST_SUSPEND_REASON: [
    leaf('PARTS', 'Waiting for parts'),
    leaf('WEATHER', 'Weather'),
    leaf('CUSTOMER', 'Customer not there'),
    leaf('DAY_END', 'End of the working day'),
  ],
  PICKLIST_UNAVAILABLE_REASON: unavailableReasons,
  PICKLIST_ASSET: [
    branch(
      'OH',
      'Overhead line',
      branch(
        'OH-POLE',
        'Pole',
        leaf('OH-POLE-WOOD', 'Wooden pole'),
        leaf('OH-POLE-STEEL', 'Steel pole'),
        leaf('OH-POLE-CONCRETE', 'Concrete pole'),
      ),
      branch('OH-INS', 'Insulator', leaf('OH-INS-PIN', 'Pin insulator'), leaf('OH-INS-SUSP', 'Suspension insulator')),
      leaf('OH-COND', 'Conductor'),
    ),
    branch(
      'UG',
      'Underground network',
      branch('UG-BOX', 'Link box', leaf('UG-BOX-2', 'Two-way link box'), leaf('UG-BOX-4', 'Four-way link box')),
      leaf('UG-CABLE', 'Cable'),
    ),
    leaf('SUB', 'Substation'),
  ],
  PICKLIST_DEFECT_CLASS: [
    leaf('STRUCTURE', 'Structure'),
    leaf('ELECTRICAL', 'Electrical'),
    leaf('SURROUNDINGS', 'Surroundings'),
  ],
  /** Filtered by a code of `PICKLIST_DEFECT_CLASS`. */
  PICKLIST_DEFECT: [
    leaf('ROT', 'Rot at the ground line', { FilterKey: 'STRUCTURE' }),
    leaf('LEAN', 'Leaning', { FilterKey: 'STRUCTURE' }),
    leaf('CRACK', 'Cracked', { FilterKey: 'STRUCTURE' }),
    leaf('HOT_JOINT', 'Hot joint', { FilterKey: 'ELECTRICAL' }),
    leaf('NO_EARTH', 'Earthing missing', { FilterKey: 'ELECTRICAL' }),
    leaf('FLASHOVER', 'Traces of a flashover', { FilterKey: 'ELECTRICAL' }),
    leaf('TREE', 'Tree too close', { FilterKey: 'SURROUNDINGS' }),
    leaf('BUILDING', 'Building too close', { FilterKey: 'SURROUNDINGS' }),
  ],
  PICKLIST_INSULATOR: [
    leaf('PIN', 'Pin, porcelain'),
    leaf('SUSP', 'Suspension, glass'),
    leaf('POST', 'Line post, polymer'),
  ],
  PICKLIST_ACCESS: [
    leaf('FREE', 'Free access'),
    leaf('KEY', 'Key at the depot'),
    leaf('OWNER', 'Owner opens'),
    leaf('CLOSED', 'Road closed'),
  ],
  PICKLIST_HAZARD: [
    leaf('TRAFFIC', 'Traffic'),
    leaf('BULL', 'Animals on the field'),
    leaf('SLOPE', 'Steep slope'),
    leaf('WATER', 'Open water'),
  ],
  PICKLIST_MEASURE: [
    leaf('SIGNS', 'Put up signs'),
    leaf('SECOND', 'Work in pairs'),
    leaf('CALL', 'Call the owner first'),
    leaf('VEST', 'Wear a life vest'),
  ],
};
