import { ACTIVITY_REVIEW_STATE } from 'Mobile/model/ActivityStateModel';
import type { ActivityDetailData, TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { getTemplateForActivityMap, getTemplateForTaskMap } from 'Morlan/ux/configured/templates';
import { Component, type ComponentConfig } from 'framework/ui/Component';
import './OrderLine.css';

/** Says which order or activity a screen or panel is about: its record. Without one it shows nothing. */
export class OrderLine extends Component {
  constructor(config: ComponentConfig = {}) {
    super({ cls: 'm-order-line', template: draw, ...config });
  }
}

/** The crew knows an activity by what stood there before it was reviewed. */
function draw(data: TaskDetailData | ActivityDetailData) {
  if (!('ReviewState' in data)) return getTemplateForTaskMap(data);
  return getTemplateForActivityMap({ ...data, ReviewState: ACTIVITY_REVIEW_STATE.PENDING });
}
