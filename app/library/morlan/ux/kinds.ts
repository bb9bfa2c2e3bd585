import { registerKinds } from 'framework/ui/factory';
import { FieldSelect } from './FieldSelect';
import { NestedSelect } from './NestedSelect';
import { TovFrame } from './TovFrame';

/** The product's own kinds of components. */
registerKinds(FieldSelect, NestedSelect, TovFrame);
