import { registerKinds } from 'framework/ui/factory';
import { FieldSelect } from './FieldSelect';
import { TovFrame } from './TovFrame';

/** The product's own kinds of components. */
registerKinds(FieldSelect, TovFrame);
