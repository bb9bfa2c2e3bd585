/*
 * Joins the fixed definition of a set of forms with the version that the deployment gives for it.
 */
import { elements, json, Refusal } from '../answer.ts';
import { completionModels } from '../deployment/completionModels.ts';
import { resource } from '../resource.ts';

/** Which forms an activity asks for. */
export const completionModel = resource({
  method: 'GET',
  path: '/ZVWeb/resources/orders/completionmodels/:name',
  answer({ deployment, params: { name } }) {
    // The name comes from the path: without the check for own keys, `constructor` would find an
    // inherited member instead of ending in the refusal.
    const model = Object.hasOwn(completionModels, name) && completionModels[name];
    if (!model) throw new Refusal(500, `There is no completion model "${name}".`);
    const { IsOneStep, forms } = model;
    const Version = deployment.completionModelVersion(name);
    return json({ CompletionModel: { Name: name, Version, IsOneStep, Forms: { Form: elements(forms) } } });
  },
});
